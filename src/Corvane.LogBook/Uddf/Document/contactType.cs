namespace Corvane.LogBook.Uddf;

internal sealed class contactType
{
    public string? language { get; set; }
    public string? phone { get; set; }
    public string? fax { get; set; }
    public string? email { get; set; }
    public string? homepage { get; set; }
}
