namespace Corvane.LogBook.Uddf;

internal class namedType : ID_TYPE
{
    public string? name { get; set; }
}
