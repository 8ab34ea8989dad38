namespace Corvane.LogBook.Uddf;

internal sealed class @divesite
{
    public IReadOnlyList<siteType> site { get; set; } = [];
}
