namespace Corvane.LogBook.Uddf;

/// <summary>
/// Names an attribute or inner element without which older installations refuse the whole dive. When a file is copied, an
/// element that lacks such an attribute is left out, and a missing inner element is added.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
internal sealed class CompulsoryAttribute(string member) : Attribute
{
    public string Member => member;

    public int Times { get; set; } = 1;
}
