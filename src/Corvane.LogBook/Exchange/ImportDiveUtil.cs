using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Stores dives that come from outside the log book. Every import answers the ids of its dives.</summary>
public static class ImportDiveUtil
{
    /// <summary>A log file of a dive computer; the memory image of an older one holds several dives.</summary>
    public static async Task<IReadOnlyList<string>> ImportCvLogFile(ILocalCache localCache, string path)
    {
        var fileName = Path.GetFileName(path);
        var log = await Task.Run(() => DiveLogByteDecompression.DecompressLogBasedOnFileName(path));
        return RawDiveLogParserDecider.Decide(log) is BrennicStyleLogParser
            ? await ImportCvLogZpBrennicStyle(localCache, log, fileName)
            : [await ImportCVLogQNF(localCache, log, fileName)];
    }

    /// <summary>The dives in the order of the image; each is stored as a log of its own.</summary>
    public static async Task<IReadOnlyList<string>> ImportCvLogZpBrennicStyle(ILocalCache localCache, byte[] image, string fileName)
    {
        var ids = new List<string>();
        foreach (var log in BrennicStyleLogParser.SplitData(image)) ids.Add(await localCache.UpsertLogDataAsync("cv-brennic", log, fileName));
        return ids;
    }

    /// <param name="manifest">The dive's entry in the list of the dive computer that it was downloaded from.</param>
    public static Task<string> ImportCVLogQNF(ILocalCache localCache, byte[] log, string fileName, ManifestRecord? manifest = null)
        => localCache.UpsertLogDataAsync("cv-qnf", log, fileName, manifest);
}
