namespace Corvane.LogBook.Uddf;

[Compulsory(nameof(diverBuddy.personal))]
internal sealed class diverBuddy : ID_TYPE
{
    public personalType? personal { get; set; }
}
