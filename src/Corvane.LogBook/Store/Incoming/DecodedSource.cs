namespace Corvane.LogBook.Store;

/// <summary>The dives of a file, or of whatever else they come from, and what is wrong with the others in it.</summary>
internal sealed class DecodedSource
{
    public DecodedSource(int index, Func<IEnumerable<DeliveredLog>> read)
    {
        Index = index;
        try
        {
            foreach (var log in read()) Decode(log);
        }
        catch (Exception ex)
        {
            Errors.Add(ex);
        }
    }

    public int Index { get; }

    public List<ArrivedDive> Dives { get; } = [];

    public List<Exception> Errors { get; } = [];

    private void Decode(DeliveredLog log)
    {
        try
        {
            Dives.Add(new(log));
        }
        catch (Exception ex)
        {
            Errors.Add(ex);
        }
    }
}
