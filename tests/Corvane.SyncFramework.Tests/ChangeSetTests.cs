/*
 * Checks both directions of a change set: paths and values applied to an object, and the same kind
 * of changes written as SQL or JSON.
 */
using Corvane.TestKit;

namespace Corvane.SyncFramework.Tests;

public class ChangeSetTests
{
    [Fact]
    public void Changes_are_set_by_their_paths_and_the_rest_stays()
    {
        var site = new TestSite { Id = "1", Name = "2026-01-02T03:04:05Z", Latitude = 5, Tags = ["a", "b"], Place = new() { Latitude = 1 } };
        using var log = new CapturedLog();
        // A null leaves the name as it is, an index past the end does not lengthen the list, and
        // an unknown name is passed over. The broken path "Tags[" is logged without stopping the
        // other changes.
        JsonPathPopulator.PopulateObjectWithJsonPaths(
            new Dictionary<string, object?> { ["Latitude"] = 7L, ["Name"] = null, ["location.lat"] = 2.5, ["Tags[1]"] = "c", ["Tags[5]"] = "x", ["Unknown"] = 1, ["Tags["] = 1 }, site);
        Assert.Equal(("2026-01-02T03:04:05Z", 7, 2.5, "a c"), (site.Name, site.Latitude, site.Place!.Latitude, string.Join(' ', site.Tags!)));
        Assert.Contains(log.Lines, line => line.Contains("Tags["));
    }

    [Fact]
    public void Changes_can_be_written_as_SQL_and_as_JSON()
    {
        var delta = new StoreDelta { Id = "TestSite-o'1", NId = "o'1", TableName = "TestSite", Updates = new() { ["Name"] = "Dive'n'\"Roll\"", ["Latitude"] = 1.5, ["No\"te"] = null } };
        // One statement per field. Quotes are doubled, single ones in values and double ones in
        // names, and here null is written as NULL.
        Assert.Equal(
            """UPDATE "TestSite" SET "Name" = 'Dive''n''"Roll"' WHERE "guid" = 'o''1';UPDATE "TestSite" SET "Latitude" = 1.5 WHERE "guid" = 'o''1';UPDATE "TestSite" SET "No""te" = NULL WHERE "guid" = 'o''1';""",
            ChangeSet.UpdateByQuery<TestSite>(delta));
        Assert.Equal("""{"Name":"x"}""", ChangeSet.ConvertChangeSetJsonify(new Dictionary<string, object?> { ["$.Name"] = "x" }));
        var site = new TestSite { Tags = ["a"] };
        Assert.Equal("""{"Tags":["b"]}""", ChangeSet.ApplyJsonPathsValuesToObject(new Dictionary<string, object?> { ["Tags"] = new[] { "b" } }, site));
        // The object passed in is changed too, not only the returned JSON.
        Assert.Equal(["b"], site.Tags);
    }
}
