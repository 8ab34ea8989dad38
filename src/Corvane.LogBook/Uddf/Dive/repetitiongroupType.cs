namespace Corvane.LogBook.Uddf;

/// <summary>Dives between which the diver did not get rid of all nitrogen.</summary>
internal sealed class repetitiongroupType : ID_TYPE
{
    public IReadOnlyList<diveType> dive { get; set; } = [];
}
