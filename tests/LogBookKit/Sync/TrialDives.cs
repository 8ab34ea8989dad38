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

    /// <summary>The dive that comes as its own log here, and there as the copy that this application has exported.</summary>
    public const int Copied = 5;

    /// <summary>The copy as the dive computer hands it out.</summary>
    public const int Whole = Samples + 1;

    /// <summary>The copy as the older database has it, without the dive computer's own bytes.</summary>
    public const int Transcript = 0;

    /// <summary>The copy in UDDF.</summary>
    public const int Exported = -1;

    private const int RecordLength = 32;
    private const int OpeningRecords = 8;

    private static readonly Lazy<DiveLog> First = new(() => SampleDives.KelpForest());
    private static readonly ConcurrentDictionary<(int Dive, int Copy), DeliveredLog> Logs = new();
    private static readonly string[] Names = [.. Enumerable.Range(0, Copied + 1).Select(dive => DiveLogSerialNumberUtil.GetDiveID(Make(dive)))];

    /// <summary>The dive's name, whatever key a log book has it under.</summary>
    public static string NameOf(int dive) => Names[dive];

    /// <summary>The name of the dive with this key.</summary>
    public static string NameOf(string key) => Names.FirstOrDefault(name => key.StartsWith(name + "-", StringComparison.Ordinal)) ?? key;

    /// <summary>By the dive computer's clock.</summary>
    public static DateTime StartOf(int dive) => DateTimeExtensions.FromUnixTime(Make(dive).DiveLogHeader.Timestamp);

    public static string NumberOf(int dive) => $"{Make(dive).DiveLogHeader.DiveNumber}";

    /// <param name="dive">From 0.</param>
    /// <param name="copy">How many samples it has; <see cref="Whole"/> has its closing records too.</param>
    public static DeliveredLog Log(int dive, int copy)
    {
        var log = Logs.GetOrAdd((dive, copy), _ => Write(dive, copy));
        // The file names no time zone, so that of the machine counts.
        return log.Format == "uddf" ? log with { OtherData = UDDFFormatHelpers.GenerateLogId(NameOf(dive), DateTime.SpecifyKind(StartOf(dive), DateTimeKind.Unspecified)) } : log;
    }

    private static DeliveredLog Write(int dive, int copy)
    {
        if (dive == Foreign || copy == Exported) return WriteUddf(Make(dive));
        if (copy == Transcript) return ImportDiveUtil.ReadDiveLog(Make(dive));
        var bytes = NativeLogWriter.Write(Make(dive));
        return new("cv-qnf", copy == Whole ? bytes : bytes[..((OpeningRecords + copy) * RecordLength)], DiveLogFileNameUtils.GetDiveLogFileName(Make(dive)));
    }

    /// <summary>As from a file with only this dive.</summary>
    private static DeliveredLog WriteUddf(DiveLog dive)
    {
        dive.DiveLogDetails = new(DiveLogSerialNumberUtil.GetDiveID(dive)) { DiveDate = DateTimeExtensions.FromUnixTime(dive.DiveLogHeader.Timestamp) };
        using var file = new MemoryStream();
        UDDFDiveExportCreator.Write(file, dive, [.. dive.DiveLogSamples.Select((sample, i) => sample with { TimeSinceStartInSeconds = i * 10 })]);
        return new("uddf", new UDDFFormatSplitter(() => new MemoryStream(file.ToArray())).Split().Single().Document, "dives.uddf");
    }

    private static DiveLog Make(int dive)
    {
        var (header, footer) = (First.Value.DiveLogHeader.ToJson().FromJson<DiveLogHeader>()!, First.Value.DiveLogFooter.ToJson().FromJson<DiveLogFooter>()!);
        header.DiveNumber = footer.DiveNumber = dive + 1;
        // Carried along, so that a tank can get another gas.
        (header.OcGas1O2Percent, header.OcGas2O2Percent) = (50, 99);
        // What a file says counts from the day of its dive, which is before all that divers say here.
        var later = dive >= Foreign ? (1 - dive) * 365 * 86_400 : dive * 86_400;
        header.Timestamp = (uint)(header.Timestamp + later);
        footer.Timestamp = (uint)(footer.Timestamp + later);
        return new()
        {
            DiveLogHeader = header, DiveLogFooter = footer, FinalLog = First.Value.FinalLog, DiveLogSamples = [.. First.Value.DiveLogSamples.Where(sample => sample.RawBytes is null).Take(Samples)],
        };
    }
}
