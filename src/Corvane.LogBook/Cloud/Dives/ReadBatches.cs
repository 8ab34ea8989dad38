namespace Corvane.LogBook.Cloud;

internal static class ReadBatches
{
    /// <summary>Asks for many records, so many with a call. If their answer is too large, for one half of them and then for the other.</summary>
    /// <param name="read">Calls, and answers whether the answer was too large.</param>
    public static async Task ReadInBatches(this IReadOnlyList<string> ids, int idsPerCall, Func<string[], Task<bool>> read)
    {
        foreach (var batch in ids.Chunk(idsPerCall))
        {
            if (await read(batch) && batch.Length > 1) await batch.ReadInBatches((batch.Length + 1) / 2, read);
        }
    }
}
