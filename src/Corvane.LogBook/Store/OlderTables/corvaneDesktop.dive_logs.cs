namespace Corvane.LogBook.Store.corvaneDesktop;

/// <summary>A dive in the maker's older desktop application, whose table of the same name has one column more.</summary>
internal sealed class dive_logs : Store.dive_logs
{
    /// <summary>Unix seconds; not to be confused with the inherited column, which these files lack.</summary>
    public int endTimestamp { get; set; }
}
