using System.Collections.Concurrent;
using System.Security.Cryptography;
using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>What one place, an installation or the cloud, holds of the log book.</summary>
internal sealed record LogBookState
{
    public static readonly LogBookState Empty = new();

    /// <summary>By the names of the dives.</summary>
    public Dictionary<string, DiveState> Dives { get; init; } = [];

    /// <summary>When dives were deleted, by their keys, as far as the place remembers it.</summary>
    public Dictionary<string, DateTime> Deletions { get; init; } = [];

    /// <summary>Changes whenever anything is written to the log book.</summary>
    public string Mark { get; init; } = "";

    public DiveState? Find(string dive) => Dives.GetValueOrDefault(dive);

    /// <summary>As the log book's file has it, past all that the program keeps in memory.</summary>
    public static LogBookState Read(DatabaseConnection file)
    {
        string[] ids = [.. file.QueryValues<string>("SELECT log_id FROM log_data UNION SELECT DiveId FROM dive_details").OfType<string>()];
        var logs = new LogDataTablePersistence(file).GetLogDataEnumerable(ids).ToDictionary(row => row.log_id, LogState.Of);
        var details = StoredDetails.Read(file, ids).ToDictionary(stored => stored.DiveId, stored => stored.ToDiveLogDetails());
        return new()
        {
            Dives = ByName(ids, id => DiveState.Of(id, logs.GetValueOrDefault(id), details.GetValueOrDefault(id))),
            Deletions = file.Query<SyncV3MetadataDelete>("SELECT * FROM SyncV3MetadataDelete").ToDictionary(row => row.Id, row => row.CreatedTime),
            Mark = ReadChangeCounter(file.DatabasePath),
        };
    }

    public static LogBookState Read(CloudRecords cloud)
    {
        var logs = cloud.All(DiveKinds.RawLogs).ToDictionary(record => record.Id, record => LogState.Of(record.Body.FromJson<LogDataDTO>()!));
        var details = cloud.All(DiveKinds.Details).Where(record => record.Body.Length > 0).ToDictionary(record => record.Id, record => record.Body.FromJson<DiveLogDetails>()!);
        string[] kinds = [DiveKinds.DiveLogs, DiveKinds.Details, DiveKinds.Deletes, DiveKinds.RawLogs];
        return new()
        {
            Dives = ByName(logs.Keys.Union(details.Keys), id => DiveState.Of(id, logs.GetValueOrDefault(id), details.GetValueOrDefault(id))),
            Deletions = cloud.All(DiveKinds.Deletes).Where(record => record.Metadata.Length > 0)
                .ToDictionary(record => record.Id, record => record.Metadata.FromJson<SyncV3Metadata>()!.CreatedTime),
            Mark = CryptoUtil.Hash(System.Text.Encoding.UTF8.GetBytes(string.Concat(kinds.SelectMany(cloud.All).Select(record => record.Body + record.Metadata)))),
        };
    }

    /// <summary>The dive's own log comes first.</summary>
    private static Dictionary<string, DiveState> ByName(IEnumerable<string> keys, Func<string, DiveState> read)
        => keys.Order(StringComparer.Ordinal).GroupBy(TrialDives.NameOf).ToDictionary(same => same.Key, same => read(same.First()) with { Copies = [.. same.Skip(1).Select(read)] });

    /// <summary>SQLite counts there how often it has written to the file.</summary>
    private static string ReadChangeCounter(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        var header = new byte[28];
        file.ReadExactly(header);
        return Convert.ToHexString(header[24..]);
    }
}

/// <summary>A dive with what was noted about it.</summary>
/// <param name="Log">None where only notes are left.</param>
/// <param name="Start">None where there are no notes.</param>
/// <param name="Texts">Those that have been edited, or that there are.</param>
internal sealed record DiveState(LogState? Log, DateTime? Start, Dictionary<string, TextState> Texts)
{
    /// <summary>Under which the place has the dive.</summary>
    public string Key { get; init; } = "";

    /// <summary>The same dive under other keys.</summary>
    public IReadOnlyList<DiveState> Copies { get; init; } = [];

    public static DiveState Of(string key, LogState? log, DiveLogDetails? details) => new(log, details?.DiveDate, details is null ? [] : TextsOf(details)) { Key = key };

    public TextState TextOf(string field) => Texts.GetValueOrDefault(field) ?? TextState.None;

    private static Dictionary<string, TextState> TextsOf(DiveLogDetails details) => typeof(DiveLogDetails).GetProperties()
        .Where(property => property.PropertyType == typeof(XMLNode))
        .Where(property => property.GetValue(details) is not null)
        .Select(property => property.Name)
        .Concat(TextState.Gases)
        .Select(name => (Name: name, Text: TextState.Of(name, details)))
        .Where(field => field.Text != TextState.None)
        .ToDictionary(field => field.Name, field => field.Text);
}

/// <param name="Edited">The earliest date for what nobody has edited.</param>
internal sealed record TextState(string Text, DateTime Edited)
{
    public static readonly TextState None = new("", default);

    /// <summary>A tank of which dive computers know nothing, so that only divers say what is in it. Its pressure has a text of its own.</summary>
    public const int TypedTank = 3;

    /// <summary>The long text about all tanks is cut down to what a diver has said of this one, which has no other.</summary>
    public const int LastTank = 4;

    /// <summary>The gases of some tanks, which have no texts either.</summary>
    public static readonly IReadOnlyList<string> Gases = ["gas of tank 0", "gas of tank 1", "gas of tank 4"];

    public static TextState Of(string field, DiveLogDetails details)
    {
        var tanks = details.TankProfileData is null ? null : TankEdits.Read(details.TankProfileData)?.TankData;
        if (Gases.Contains(field)) return tanks?[TankOf(field)] is { GasEdited: > 0 } tank ? new($"{tank.GasProfile?.O2Percent}", TimeOf(tank.GasEdited.Value)) : None;
        var text = (XMLNode)typeof(DiveLogDetails).GetProperty(field)!.GetValue(details)!;
        return field switch
        {
            nameof(DiveLogDetails.TankProfileData) => tanks?[LastTank] is { StartEdited: > 0 } last ? new(last.StartPressurePSI ?? "", TimeOf(last.StartEdited)) : None,
            // What is shown counts.
            nameof(DiveLogDetails.Tank4PressureStart) => new(tanks?[TypedTank].StartPressurePSI ?? text.Value ?? "", text.Timestamp),
            _ => new(text.Value ?? "", text.Timestamp),
        };

        static DateTime TimeOf(long edited) => DateTime.UnixEpoch.AddMilliseconds(edited);
    }

    public static int TankOf(string gas) => gas[^1] - '0';

    public override string ToString() => $"\"{Text}\" of {Edited:yyyy-MM-dd HH:mm:ss}";
}

/// <summary>A raw log, and what it is worth.</summary>
/// <param name="IsWhole">None where the format doesn't tell.</param>
/// <param name="Samples">Less than 0 when it doesn't decode.</param>
internal sealed record LogState(string Format, string Hash, bool? IsWhole, int Samples, uint Created, uint Modified)
{
    private static readonly ConcurrentDictionary<string, (bool? IsWhole, int Samples)> Known = new();

    private static readonly string[] Formats = ["cv-qnf", "cv-brennic", "cv-clouddb", "uddf"];

    public bool Decodes => Samples >= 0;

    public static LogState Of(log_data row)
    {
        var hash = Convert.ToHexString(SHA256.HashData(row.data_bytes_1 ?? []))[..12];
        var (isWhole, samples) = Known.GetOrAdd(row.format + hash, _ => Decode(row));
        return new(row.format ?? "", hash, isWhole, samples, row.created_unixtime, row.modified_unixtime);
    }

    /// <summary>More than 0 when this one is the better copy: by its format, whole before cut, and then by its samples.</summary>
    public int CompareWorth(LogState other)
    {
        if (Decodes != other.Decodes) return Decodes.CompareTo(other.Decodes);
        var byFormat = Array.IndexOf(Formats, other.Format) - Array.IndexOf(Formats, Format);
        if (byFormat != 0) return byFormat;
        var byEnd = (IsWhole == true).CompareTo(other.IsWhole == true);
        return byEnd != 0 || IsWhole == true ? byEnd : Samples.CompareTo(other.Samples);
    }

    public override string ToString() => $"{Format} {Hash} ({(Decodes ? $"{(IsWhole == false ? "cut, " : "")}{Samples} samples" : "damaged")}), created {Created}, modified {Modified}";

    private static (bool? IsWhole, int Samples) Decode(log_data row)
    {
        try
        {
            var dive = LogDataDiveLogRetrieval.GetDiveLog(row);
            return dive is null ? (null, -1) : (!dive.IsCut, dive.DiveLogSamples.Count(sample => sample.RawBytes is null));
        }
        catch (Exception)
        {
            return (null, -1);
        }
    }
}
