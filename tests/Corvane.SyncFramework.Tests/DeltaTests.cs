/*
 * Checks how a saved record becomes a delta that waits for the next sync. ObjectDiffer names the
 * differences by path; DeltaProcessUtils compares saved records with stored ones, merges changes
 * already waiting, and gives each field a time. The constructor sets up OrrerySync before each
 * test, and the small helpers at the end build the saved, stored and waiting sides.
 */
namespace Corvane.SyncFramework.Tests;

public sealed class DeltaTests
{
    /// <summary>
    /// Both ids are given here because SyncConfig refuses a set-up without the resolver, as a test
    /// below shows.
    /// </summary>
    private static readonly Dictionary<string, string> Functions = new() { [SyncConfig.SYNC_TABLE_RESOLVER_ID] = "r", [SyncConfig.SYNC_QUERY_TABLE_ID] = "q" };

    public DeltaTests() => OrrerySync.Init(new(null!, null!, typeof(StoreDelta), Functions));

    [Fact]
    public void Differences_are_named_by_their_paths_and_what_is_gone_has_no_value()
    {
        var place = new TestPlace { Latitude = 5 };
        TestSite former = new() { Id = "1", Name = "Reef", Tags = ["a", "b"], Place = new() { Latitude = 4 }, UnixTimeStamps = new() { ["Name"] = 1 } };
        TestSite present = new() { Id = "1", Tags = ["a", "c", "d"], Place = place, Note = "stays here" };
        // An object that holds itself is looked at once.
        place.Around = place;
        // Note differs as well but is not named, so it stays local.
        Assert.Equal("""{"Name":null,"location.lat":5.0,"tags[1]":"c","tags[2]":"d"}""", ObjectDiffer.GetDifferences(former, present).ToJson());
        // An object or list that is gone as a whole gets one null at its own path, not one for
        // each part.
        Assert.Equal("""{"Name":null,"location":null,"tags":null}""", ObjectDiffer.GetDifferences(former, new TestSite { Id = "1" }).ToJson());
        Assert.Equal("""{"guid":"1"}""", ObjectDiffer.GetDifferences(null, new TestSite { Id = "1" }).ToJson());
    }

    [Fact]
    public void Only_what_has_changed_in_a_record_waits_for_the_next_sync()
    {
        TestSite stored = new() { Id = "1", Name = "Reef", CreatedAt = 5, ModifiedAt = 5, UnixTimeStamps = new() { ["Name"] = 5, ["Latitude"] = 5 } };
        // The later modification time alone is no change, so nothing waits.
        Assert.Empty(Process(stored, Saved("Reef", at: 100)));

        var renamed = Saved("Wall", at: 100);
        // Carries the earlier field times over, so that the untouched Latitude can be seen to keep
        // 5 while Name moves to 100.
        renamed.UnixTimeStamps = stored.UnixTimeStamps;
        var delta = Process(stored, renamed).Single();
        Assert.Equal(("TestSite-1", "TestSite", "guid", "1", 100), (delta.Id, delta.TableName, delta.TableIdKey, delta.NId, delta.ModifiedAt));
        Assert.Equal("""{"Name":"Wall","modified_at":100}""", delta.Updates.ToJson());
        Assert.Equal("""{"Name":100,"Latitude":5,"modified_at":100}""", renamed.UnixTimeStamps.ToJson());
        Assert.Equal(renamed.UnixTimeStamps, delta.UnixTimeStamps);
    }

    [Fact]
    public void A_new_record_says_that_it_is_not_deleted()
        => Assert.Equal(
            ("""{"_deleted_at":-1,"guid":"1","Name":"Reef","created_at":5,"modified_at":100}""", """{"_deleted_at":-1,"guid":100,"Name":100,"created_at":100,"modified_at":100}"""),
            Process(null, Saved("Reef", at: 100)).Select(delta => (delta.Updates.ToJson(), delta.UnixTimeStamps.ToJson())).Single());

    /// <summary>The clock said 900 once, and was wrong.</summary>
    [Fact]
    public void What_is_stored_now_counts_whatever_the_clock_says()
    {
        TestSite stored = new() { Id = "1", Name = "Reef", CreatedAt = 5 };
        var waiting = Waiting(("Name", "Reef", 900), ("Latitude", 3.5, 20));
        // The save at 100 is older than the waiting 900, so it gets 900 + 1 = 901 and still wins.
        // Latitude was not touched and keeps its waiting value and its time of 20.
        var delta = Process(stored, Saved("Wall", at: 100), waiting).Single();
        Assert.Equal("""{"Name":"Wall","modified_at":901,"Latitude":3.5}""", delta.Updates.ToJson());
        Assert.Equal((901, 901, 20), (delta.ModifiedAt, delta.UnixTimeStamps["Name"], delta.UnixTimeStamps["Latitude"]));

        // A record saved again while its deletion waits is brought back: -1 replaces the deletion
        // time, again at 901.
        var back = Process(null, Saved("Reef", at: 100), Waiting((SyncDTOFields.DELETED_AT, 900L, 900), (SyncDTOFields.MODIFIED_AT, 900L, 900))).Single();
        Assert.Equal((-1L, 901, 901L), (back.Updates[SyncDTOFields.DELETED_AT], back.UnixTimeStamps[SyncDTOFields.DELETED_AT], back.Updates[SyncDTOFields.MODIFIED_AT]));
    }

    [Fact]
    public void Only_a_whole_set_up_is_taken()
    {
        Assert.Contains("IStoreDelta", Assert.Throws<ArgumentException>(() => new SyncConfig(null!, null!, typeof(TestSite), Functions)).Message);
        Assert.Contains("SYNC_TABLE_RESOLVER", Assert.Throws<ArgumentException>(() => new SyncConfig(null!, null!, typeof(StoreDelta), new Dictionary<string, string>())).Message);
        Assert.Contains("No SyncIdAttribute", Assert.Throws<InvalidOperationException>(() => SyncId.GetSyncIdName(typeof(TestPlace))).Message);
    }

    private static TestSite Saved(string name, long at) => new() { Id = "1", Name = name, CreatedAt = 5, ModifiedAt = at };

    /// <summary>
    /// Needs at least one change, since Max throws on an empty list. The latest time becomes that
    /// of the whole delta.
    /// </summary>
    private static StoreDelta Waiting(params (string Field, object Value, long Time)[] changes)
    {
        var delta = new StoreDelta { Id = "TestSite-1", ModifiedAt = changes.Max(change => change.Time) };
        foreach (var (field, value, time) in changes) delta.SetChange(field, value, time);
        return delta;
    }

    /// <summary>
    /// A null for stored means that the store does not know the record, which makes it a new one.
    /// </summary>
    private static IReadOnlyList<IStoreDelta> Process(TestSite? stored, TestSite saved, params StoreDelta[] waiting)
        => DeltaProcessUtils.ProcessItems(typeof(TestSite), [saved], stored is null ? [] : [stored], waiting);
}
