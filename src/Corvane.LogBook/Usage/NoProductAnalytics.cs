/*
 * Fulfils IProductAnalytics by dropping each event, so callers need no special case.
 */
namespace Corvane.LogBook.Usage;

/// <summary>Counts nothing.</summary>
internal sealed class NoProductAnalytics : IProductAnalytics
{
    public void Track(string eventName, IReadOnlyDictionary<string, string> properties)
    {
    }
}
