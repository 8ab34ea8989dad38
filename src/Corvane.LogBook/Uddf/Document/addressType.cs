namespace Corvane.LogBook.Uddf;

internal sealed class addressType
{
    public string? street { get; set; }
    public string? city { get; set; }
    public string? postcode { get; set; }
    public string? country { get; set; }
    public string? province { get; set; }
}
