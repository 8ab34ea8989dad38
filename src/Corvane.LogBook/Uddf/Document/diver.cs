namespace Corvane.LogBook.Uddf;

internal sealed class @diver
{
    public personType? owner { get; set; }
    public IReadOnlyList<diverBuddy> buddy { get; set; } = [];
}
