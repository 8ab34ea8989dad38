using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public sealed class DiveLogDetailsTests : IDisposable
{
    private static readonly DateTime Edit = new(2024, 5, 1, 10, 20, 30);
    private readonly TimeProvider _clock = MachinePorts.Clock;

    public void Dispose()
    {
        MachinePorts.Clock = _clock;
        RemoteDateTime.SetOffsetMs(0);
    }

    [Theory]
    [InlineData(0, "false")]
    [InlineData(1500, "true")]
    public void An_edit_is_stamped_to_the_second_and_is_reliable_once_the_server_has_told_its_time(long offset, string reliable)
    {
        MachinePorts.Clock = new TestClock();
        RemoteDateTime.SetOffsetMs(offset);
        var node = new XMLNode("North reef");

        node.UpdateTimestamp();

        Assert.Equal((new DateTime(2024, 6, 1, 12, 0, (int)(offset / 1000)), reliable), (node.Timestamp, node.ReliableTime));
    }

    [Fact]
    public void A_text_is_stored_with_its_edit_time_and_an_empty_one_as_null()
    {
        var node = new XMLNode("North reef") { ReliableTime = "true", Timestamp = DateTime.SpecifyKind(Edit, DateTimeKind.Utc) };

        Assert.Equal("""{"Timestamp":"2024-05-01T10:20:30Z","ReliableTime":"true","Value":"North reef"}""", node.ToJson());
        Assert.Equal("""{"Timestamp":"0001-01-01T00:00:00","ReliableTime":null,"Value":null}""", new XMLNode().ToJson());
        Assert.Equal(DateTime.MinValue, """{"Timestamp":null,"Value":"x"}""".FromJson<XMLNode>()!.Timestamp);
    }

    [Fact]
    public void A_text_is_the_same_in_whichever_form_it_was_read()
    {
        var node = new XMLNode { Utf8 = new("Gülen") };
        Assert.Equal(("Gülen", new XMLNode("Gülen").ToJson()), (node.Value, node.ToJson()));

        node.Value = "Reef";
        Assert.Equal("Reef", node.Utf8?.ToString());
        node.Utf8 = null;
        Assert.Equal("", node.Value);
    }

    [Fact]
    public void Details_survive_json()
    {
        var details = new DiveLogDetails("7")
        {
            DiveDate = Edit, Site = new("Reef") { Timestamp = Edit }, Tank4PressureEnd = new("900"), DateAndTime = new(Edit.ToString("O")),
        };

        var read = details.ToJson().FromJson<DiveLogDetails>()!;

        Assert.Equal(("7", 1u, Edit, "Reef", Edit, "900"), (read.DiveID, read.DataVersion, read.DiveDate, read.Site.Value, read.Site.Timestamp, read.Tank4PressureEnd.Value));
        Assert.Equal("2024-05-01T10:20:30.0000000", read.DateAndTime.Value);
    }

    [Fact]
    public void Edit_times_go_out_and_come_back_for_every_field()
    {
        var details = new DiveLogDetails("1");
        details.Buddy.Timestamp = Edit;
        details.Notes.Timestamp = Edit.AddDays(1);

        var times = DiveLogDetailsTimeStampUtil.GetTimeStamps(details);

        Assert.Equal(44, times.Count);
        Assert.Equal((1714558830000, -62135596800000), (times["Buddy"], times["Site"]));
        Assert.Equal(Edit.AddDays(1), DiveLogDetailsTimeStampUtil.LatestModifiedChange(details));

        DiveLogDetailsTimeStampUtil.PopulateTimeStamps(details, new Dictionary<string, long> { ["Buddy"] = times["Buddy"], ["Unknown"] = 1 });

        Assert.Equal((Edit, DateTime.MinValue), (details.Buddy.Timestamp, details.Notes.Timestamp));
    }

    [Theory]
    [InlineData("""{"Unknown":1,"Buddy":1714558830000}""", true)]
    [InlineData("""{ "Buddy": 1714558830000 }""", true)]
    [InlineData("{\n  \"Unknown\": 1,\n  \"Buddy\": 1714558830000\n}", true)]
    [InlineData("""{"Buddy":"1714558830000","Site":-62135596800000}""", true)]
    [InlineData("""{"Site":1714558830000000000,"Buddy":1714558830000}""", true)]
    [InlineData("""{"Buddy":17145""", false)]
    [InlineData("damaged", false)]
    [InlineData("{}", false)]
    [InlineData(null, false)]
    public void Edit_times_are_read_from_whatever_JSON_is_stored(string? json, bool hasTime)
    {
        var details = new DiveLogDetails("1") { Notes = new("Calm") { Timestamp = Edit } };
        DiveLogDetailsTimeStampUtil.PopulateTimeStamps(details, json);
        Assert.Equal((hasTime ? Edit : DateTime.MinValue, DateTime.MinValue), (details.Buddy.Timestamp, details.Notes.Timestamp));
    }

    [Fact]
    public void Only_texts_that_are_there_get_an_edit_time()
    {
        var details = new DiveLogDetails("1") { Site = new("Reef"), Notes = new("Calm"), Buddy = new(null) };

        Assert.Equal(2, DiveLogDetailsTimeStampUtil.SetFieldTimeStampsWhereNotNullOrEmpty(details, Edit));
        Assert.Equal((Edit, DateTime.MinValue), (details.Site.Timestamp, details.Buddy.Timestamp));
    }

    [Fact]
    public void A_merge_takes_the_newer_edit_of_each_field_and_the_first_source_on_a_tie()
    {
        var mine = new DiveLogDetails("1") { Site = new("mine"), Buddy = new("mine"), Notes = new("mine") { Timestamp = Edit } };
        var theirs = new DiveLogDetails("1") { Site = new("theirs") { Timestamp = Edit, ReliableTime = "true" }, Buddy = new("theirs"), Notes = new("theirs") };
        var report = new List<string>();

        XmlNodeClassMergerTool.XmlNodeClassMerger(mine, theirs, theirs, report);

        Assert.Equal(("theirs", "mine", "mine"), (theirs.Site.Value, theirs.Buddy.Value, theirs.Notes.Value));
        Assert.Equal((Edit, "true"), (theirs.Site.Timestamp, theirs.Site.ReliableTime));
        Assert.Equal(DetailsField.All.Count - 1, report.Count);
        Assert.Contains(report, line => line.StartsWith("Field[Buddy]: Action[NoChange] A[mine:") && line.EndsWith(" T[mine]"));
        Assert.Contains(report, line => line.StartsWith("Field[Notes]: Action[Mine] A[mine:") && line.Contains("B[theirs:"));
    }
}
