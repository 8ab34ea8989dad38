using System.Collections.Concurrent;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;

namespace Corvane.TestKit;

/// <summary>The dives of a trial, a few samples long, and what copies of them there are.</summary>
internal static class TrialDives
{
    public const int Samples = 8;

    /// <summary>The dive that comes from another program, in UDDF: no dive computer has it.</summary>
    public const int Foreign = 4;

    /// <summary>The copy as the dive computer hands it out.</summary>
    public const int Whole = Samples + 1;

    /// <summary>The copy as the older database has it, without the dive computer's own bytes.</summary>
    public const int Transcript = 0;

    private const int RecordLength = 32;
    private const int OpeningRecords = 8;

    private static readonly Lazy<DiveLog> First = new(() => SampleDives.KelpForest());
    private static readonly ConcurrentDictionary<(int Dive, int Copy), DeliveredLog> Logs = new();

    public static string IdOf(int dive) => Log(dive, Whole).OtherData as string ?? DiveLogSerialNumberUtil.GetDiveID(Make(dive));

    /// <summary>By the dive computer's clock.</summary>
    public static DateTime StartOf(int dive) => DateTimeExtensions.FromUnixTime(Make(dive).DiveLogHeader.Timestamp);

    public static string NumberOf(int dive) => $"{Make(dive).DiveLogHeader.DiveNumber}";

    /// <param name="dive">From 0.</param>
    /// <param name="copy">How many samples it has; <see cref="Whole"/> has its closing records too.</param>
    public static DeliveredLog Log(int dive, int copy) => Logs.GetOrAdd((dive, copy), _ =>
    {
        if (dive == Foreign) return WriteUddf(Make(dive), Math.Clamp(copy, 3, Samples));
        if (copy == Transcript) return ImportDiveUtil.ReadDiveLog(Make(dive));
        var bytes = NativeLogWriter.Write(Make(dive));
        return new("cv-qnf", copy == Whole ? bytes : bytes[..((OpeningRecords + copy) * RecordLength)], DiveLogFileNameUtils.GetDiveLogFileName(Make(dive)));
    });

    /// <summary>As from a file with only this dive. Its key is that of a machine that lives by UTC, wherever it is taken in.</summary>
    private static DeliveredLog WriteUddf(DiveLog dive, int samples)
    {
        var (id, start) = (DiveLogSerialNumberUtil.GetDiveID(dive), DateTimeExtensions.FromUnixTime(dive.DiveLogHeader.Timestamp));
        dive.DiveLogDetails = new(id) { DiveDate = start };
        using var file = new MemoryStream();
        UDDFDiveExportCreator.Write(file, dive, [.. dive.DiveLogSamples.Take(samples)]);
        return new("uddf", new UDDFFormatSplitter(() => new MemoryStream(file.ToArray())).Split().Single().Document, "dives.uddf", OtherData: UDDFFormatHelpers.GenerateLogId(id, start));
    }

    private static DiveLog Make(int dive)
    {
        var (header, footer) = (First.Value.DiveLogHeader.ToJson().FromJson<DiveLogHeader>()!, First.Value.DiveLogFooter.ToJson().FromJson<DiveLogFooter>()!);
        header.DiveNumber = footer.DiveNumber = dive + 1;
        // What a file says counts from the day of its dive, which is before all that divers say here.
        var later = dive == Foreign ? -3 * 365 * 86_400 : dive * 86_400;
        header.Timestamp = (uint)(header.Timestamp + later);
        footer.Timestamp = (uint)(footer.Timestamp + later);
        return new()
        {
            DiveLogHeader = header, DiveLogFooter = footer, FinalLog = First.Value.FinalLog, DiveLogSamples = [.. First.Value.DiveLogSamples.Where(sample => sample.RawBytes is null).Take(Samples)],
        };
    }
}
