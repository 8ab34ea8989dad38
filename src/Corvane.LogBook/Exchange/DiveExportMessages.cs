namespace Corvane.LogBook.Exchange;

/// <summary>Error codes of an export.</summary>
internal static class DiveExportMessages
{
    /// <summary>The log book has no readable log of the dive.</summary>
    public const string MISSING_DATA = "MISSING_DATA";
}
