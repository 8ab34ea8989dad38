using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>The member whose value a column holds, where the column's name doesn't tell.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal class FromAttribute(string path) : Attribute
{
    public string Path { get; } = path;
}

internal sealed class HeaderAttribute(string member) : FromAttribute($"{nameof(DiveLog.DiveLogHeader)}.{member}");

internal sealed class FooterAttribute(string member) : FromAttribute($"{nameof(DiveLog.DiveLogFooter)}.{member}");

internal sealed class FinalAttribute(string member) : FromAttribute($"{nameof(DiveLog.FinalLog)}.{member}");
