namespace Corvane.LogBook.Uddf;

/// <summary>
/// Older installations refuse a whole dive where this is missing. An element without such an attribute counts as absent;
/// an element that should be within it is added when a file is copied.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
internal sealed class CompulsoryAttribute(string member) : Attribute
{
    public string Member => member;

    public int Times { get; set; } = 1;
}
