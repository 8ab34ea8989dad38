namespace Corvane.LogBook.Uddf;

internal sealed class manufacturerType : namedType
{
    public addressType? address { get; set; }
    public contactType? contact { get; set; }
}
