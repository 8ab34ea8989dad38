namespace Corvane.LogBook.Store;

/// <summary>What became of one log of a source: a dive, or an error. Or the error that ended the source.</summary>
/// <param name="Place">Counts the logs of the source.</param>
internal sealed record DecodedLog(int Source, int Place, ArrivedDive? Dive, Exception? Error)
{
    public static DecodedLog Of(int source, int place, DeliveredLog log)
    {
        try
        {
            return new(source, place, new ArrivedDive(log, source), null);
        }
        catch (Exception ex)
        {
            return new(source, place, null, ex);
        }
    }
}
