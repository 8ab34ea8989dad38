using Corvane.Dives;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

// An installation of an earlier version, which knows fewer texts and looks at nothing before it writes.
internal sealed partial class SyncTrial
{
    private const string Older = "the older installation";

    /// <summary>The details that the older installation has of each dive.</summary>
    private readonly Dictionary<string, string> _older = [];

    private Task PlayOlderInstallation()
    {
        var cloud = _cloud.RecordsOf(_account.IdentityId!);
        var records = OnePerDive(cloud.All(DiveKinds.Details).Where(record => record.Body.Length > 0));
        foreach (var record in records.Where(record => Chance(0.5) || !_older.ContainsKey(record.Id))) _older[record.Id] = record.Body;
        var logs = OnePerDive(cloud.All(DiveKinds.RawLogs));
        if (logs.Length > 0 && Chance(0.3)) PutWorseLog(cloud, Draw(logs));
        else if (records.Length > 0 && Chance(0.8)) ReplaceDetails(cloud, Draw(records));
        return Task.CompletedTask;

        // It has been told of no dive that came later.
        static CloudRecord[] OnePerDive(IEnumerable<CloudRecord> records)
            => [.. records.Where(record => TrialDives.NameOf(record.Id) != Ids[TrialDives.Copied]).DistinctBy(record => TrialDives.NameOf(record.Id))];
    }

    /// <summary>The older installation replaces a log in the cloud with its own, which is newer but worse.</summary>
    private void PutWorseLog(CloudRecords cloud, CloudRecord changed)
    {
        var dive = Array.IndexOf(Ids, TrialDives.NameOf(changed.Id));
        var log = TrialDives.Log(dive, _random.Next(1, TrialDives.Samples));
        // Of two that were created in the same second nobody would know that one is damaged. So this one gets a second to itself.
        _clock.Advance(TimeSpan.FromSeconds(2));
        var now = Math.Max(Now.AddSeconds(-1).ToUnixTimeStamp(), changed.Body.FromJson<LogDataDTO>()!.created_unixtime + 1);
        var (row, _) = LogDataCreation.CreateLogData(log.Format, log.Bytes, log.FileName, log.OtherData, now);
        row.log_id = changed.Id;
        if (Chance(0.5)) row.data_bytes_1 = [.. row.data_bytes_1!.Take(row.data_bytes_1!.Length / 2)];
        var state = LogState.Of(row);
        var sent = RawLogMapping.LogDataToDto(row, changed.Body.FromJson<LogDataDTO>()!.header_mode);
        cloud.Write(DiveKinds.RawLogs, cloud.SyncToken(DiveKinds.RawLogs), () => cloud.Put(DiveKinds.RawLogs, changed.Id, sent));

        var word = new Word(Ids[dive], Word.Log, "", DateTime.UnixEpoch.AddSeconds(now), Older) { Copy = state, Key = changed.Id };
        _steps.Add($"{word}, and has replaced the one in the cloud");
        _judge.Hear(word);
        _judge.SeeCloudAfterLoss(TrialDives.NameOf(changed.Id), ReadCloud());
    }

    /// <summary>The older installation writes all texts of a dive as it has them, whatever else the cloud has got since.</summary>
    private void ReplaceDetails(CloudRecords cloud, CloudRecord changed)
    {
        var details = _older[changed.Id].FromJson<JObject>()!;
        foreach (var field in UnknownToOlder)
        {
            if (Chance(0.5)) details.Remove(field);
            else details[field] = null;
        }

        // Its own edit is newer than what it has.
        var (subject, text) = (Draw<string>([nameof(DiveLogDetails.Buddy), nameof(DiveLogDetails.Notes)]), $"{++_texts}");
        var edited = Later((details[subject]?["Timestamp"])?.ToObject<DateTime>() ?? default, Now.RemoveMs());
        details[subject] = JObject.FromObject(new { Value = text, Timestamp = edited });
        // What a UDDF file says is as old as the dive by the clock of whoever takes it in: that may be later than a start without a time.
        if (Chance(0.3) && TrialDives.NameOf(changed.Id) != Ids[TrialDives.Foreign]) SetStart(changed.Id, details);
        if (_gasRandom.Next(2) == 0) ChooseGas(changed.Id, details);
        var former = changed.Metadata.FromJson<SyncV3Metadata>()!;
        (former.LastModifiedDevice, former.LastModifiedServerTime) = (Older, Later(former.LastModifiedServerTime, Now));
        cloud.Write(DiveKinds.Details, cloud.SyncToken(DiveKinds.Details), () => cloud.Put(DiveKinds.Details, changed.Id, details, former));

        _older[changed.Id] = details.ToJson();
        var word = new Word(TrialDives.NameOf(changed.Id), subject, text, edited, Older);
        _steps.Add($"{word}, and has replaced all texts of the dive in the cloud");
        _judge.Hear(word);
        _judge.SeeCloudAfterLoss(TrialDives.NameOf(changed.Id), ReadCloud());
    }

    /// <summary>An older installation writes all tanks anew, and notes no times. So whatever it has not worked out itself counts as said again.</summary>
    private void ChooseGas(string key, JObject details)
    {
        if (details[nameof(DiveLogDetails.TankProfileData)]?.ToObject<XMLNode>() is not { Value.Length: > 0 } text) return;
        var profile = TankProfileSerializer.ConvertStringToTankProfileData(text.Value)!;
        var chosen = profile.TankData[TextState.TankOf(TextState.Gases[_gasRandom.Next(TextState.Gases.Count)])];
        chosen.GasProfile = new() { profileIndex = 1, O2Percent = _gasRandom.Next(2) == 0 ? 50 : 99, CircuitMode = 1 };
        foreach (var tank in profile.TankData.Concat(profile.CcrTankData)) (tank.GasEdited, tank.StartEdited, tank.EndEdited) = (null, 0, 0);
        (text.Value, text.Timestamp) = (profile.ToJson(), Later(text.Timestamp, Now.RemoveMs()));
        details[nameof(DiveLogDetails.TankProfileData)] = JObject.FromObject(text);
        var written = new DiveLogDetails(key) { TankProfileData = text };
        foreach (var subject in TextState.Gases.Append(nameof(DiveLogDetails.TankProfileData)))
        {
            if (TextState.Of(subject, written) is not { Edited.Ticks: > 0 } said) continue;
            var word = new Word(TrialDives.NameOf(key), subject, said.Text, said.Edited, Older);
            _steps.Add($"{word}");
            _judge.Hear(word);
        }
    }

    /// <summary>An older installation notes no time for a new start, which therefore counts as set just after the last edit.</summary>
    private void SetStart(string dive, JObject details)
    {
        var start = details["DiveDate"]!.ToObject<DateTime>().AddMinutes(_random.Next(-3000, 3000));
        details["DiveDate"] = start;
        var word = new Word(dive, Word.Start, $"{start:s}", (details[nameof(DiveLogDetails.DateAndTime)]?["Timestamp"]?.ToObject<DateTime>() ?? default).AddSeconds(1), Older);
        _steps.Add($"{word}");
        _judge.Hear(word);
    }

    private static DateTime Later(DateTime replaced, DateTime now) => now > replaced.AddSeconds(1) ? now : replaced.AddSeconds(1);
}
