/*
 * Plays one turn of a device that overwrites dive details in the cloud without merging. It
 * refreshes some of its copies, edits one text in a copy that may be stale, writes that whole copy
 * back and tells the judge what was lost. The copies last from turn to turn, which is how old
 * texts can return to the cloud.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

// An installation of an earlier version, which knows fewer texts and looks at nothing before it writes.
internal sealed partial class SyncTrial
{
    private const string Older = "the older installation";

    private static readonly string[] UnknownToOlder = [nameof(DiveLogDetails.IssueNotes), nameof(DiveLogDetails.AveloNotes), nameof(DiveLogDetails.Decompression)];

    /// <summary>The details that it has of each dive.</summary>
    private readonly Dictionary<string, string> _older = [];

    private Task PlayOlderInstallation()
    {
        var cloud = _cloud.RecordsOf(_account.IdentityId!);
        var records = cloud.All(DiveKinds.Details).Where(record => record.Body.Length > 0).ToArray();
        // A dive not seen before is always copied, so the lookup below finds each record; a known
        // one stays stale half of the time.
        foreach (var record in records.Where(record => Chance(0.5) || !_older.ContainsKey(record.Id))) _older[record.Id] = record.Body;
        if (records.Length == 0 || Chance(0.3)) return Task.CompletedTask;

        var changed = Draw(records);
        var details = _older[changed.Id].FromJson<JObject>()!;
        // A field it doesn't know is either missing or null, so that both forms reach the cloud.
        foreach (var field in UnknownToOlder)
        {
            if (Chance(0.5)) details.Remove(field);
            else details[field] = null;
        }

        // Its own edit is newer than what it has.
        var (subject, text) = (Draw<string>([nameof(DiveLogDetails.Buddy), nameof(DiveLogDetails.Notes)]), $"{++_texts}");
        var edited = Later((details[subject]?["Timestamp"])?.ToObject<DateTime>() ?? default, Now.RemoveMs());
        details[subject] = JObject.FromObject(new { Value = text, Timestamp = edited });
        // The metadata is the cloud's current one, though the body comes from the older copy.
        var former = changed.Metadata.FromJson<SyncV3Metadata>()!;
        (former.LastModifiedDevice, former.LastModifiedServerTime) = (Older, Later(former.LastModifiedServerTime, Now));
        // The token is fetched only now, so a stale body goes out with a current token.
        cloud.Write(DiveKinds.Details, cloud.SyncToken(DiveKinds.Details), () => cloud.Put(DiveKinds.Details, changed.Id, details, former));

        // Without this, a later turn that skips the refresh would undo its own edit.
        _older[changed.Id] = details.ToJson();
        var word = new Word(changed.Id, subject, text, edited, Older);
        _steps.Add($"{word}, and has replaced all texts of the dive in the cloud");
        _judge.Hear(word);
        _judge.SeeCloudAfterLoss(changed.Id, ReadCloud());
        return Task.CompletedTask;
    }

    /// <summary>
    /// At least one second after what is replaced: with 12:00:00 replaced, a now of 12:00:00.5
    /// gives 12:00:01, and 12:00:05 stays.
    /// </summary>
    private static DateTime Later(DateTime replaced, DateTime now) => now > replaced.AddSeconds(1) ? now : replaced.AddSeconds(1);
}
