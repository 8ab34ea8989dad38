namespace Corvane.LogBook.Uddf;

internal sealed class personalType
{
    public string? firstname { get; set; }
    public string? lastname { get; set; }
}
