/*
 * Deletes the first records of a kind by id, in one Write, so that all of them go or none. An
 * empty kind keeps its sync token.
 */
namespace Corvane.TestKit;

internal static class DiveDeletion
{
    private const int MostAtOnce = 250;

    /// <summary>The cloud deletes in portions. Answers how many went.</summary>
    public static int DeleteSome(this CloudRecords records, string kind)
    {
        var some = records.All(kind).Take(MostAtOnce).ToArray();
        if (some.Length > 0) records.Write(kind, records.SyncToken(kind), () => Array.ForEach(some, record => records.Remove(kind, record.Id)));
        return some.Length;
    }
}
