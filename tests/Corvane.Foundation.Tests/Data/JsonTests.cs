/*
 * Pins down how objects are written to JSON and read back: which members appear, how special
 * numbers, dates, loops and empty texts are treated, and what a failed read puts in the log. Most
 * calls go through ToJson and FromJson; TextBlobTool and JsonSerializingUtil are checked where
 * they must keep the same rules.
 */
using Corvane.TestKit;
using Newtonsoft.Json;

namespace Corvane.Foundation.Tests;

public class JsonTests
{
    private sealed class Sample
    {
        public float Depth { get; set; }

        public string? Note { get; set; }

        public DateTime Time { get; set; }

        public object? Parent { get; set; }
    }

    [Fact]
    public void Every_member_is_written_and_a_loop_left_out()
    {
        var sample = new Sample { Depth = float.NaN, Time = new DateTime(2024, 5, 1, 10, 20, 30, DateTimeKind.Utc) };
        // The inner object points back to the outer one. Its Parent is therefore missing from the
        // expected text, while null and default values are written.
        sample.Parent = new Sample { Note = "", Parent = sample };

        Assert.Equal(
            """{"Depth":"NaN","Note":null,"Time":"2024-05-01T10:20:30Z","Parent":{"Depth":0.0,"Note":"","Time":"0001-01-01T00:00:00"}}""",
            sample.ToJson());
    }

    [Fact]
    public void What_is_not_a_number_comes_back()
        => Assert.Equal([float.NaN, float.PositiveInfinity, 0.1f], new[] { float.NaN, float.PositiveInfinity, 0.1f }.ToJson().FromJson<float[]>()!);

    [Fact]
    public void A_text_that_looks_like_a_date_is_still_a_text()
    {
        const string json = """{"note":"2024-05-01T10:20:30Z"}""";

        // Json.NET by default turns such a text into a DateTime when the target is object, and the
        // comparison with a string would fail.
        Assert.Equal("2024-05-01T10:20:30Z", json.FromJson<Dictionary<string, object>>()!["note"]);
        Assert.Equal("2024-05-01T10:20:30Z", ((Dictionary<string, object>)TextBlobTool.DeserializeTextBlob(json, typeof(Dictionary<string, object>))!)["note"]);
    }

    [Fact]
    public void A_file_cannot_choose_the_type_that_is_made()
    {
        var sample = """{"Parent":{"$type":"System.IO.FileInfo, System.Private.CoreLib","fileName":"x"}}""".FromJson<Sample>();

        // The $type entry is kept as plain data in a JObject; no FileInfo is made.
        Assert.IsType<Newtonsoft.Json.Linq.JObject>(sample!.Parent);
    }

    [Fact]
    public void Empty_texts_leave_as_null_when_asked()
        => Assert.Equal("""[null," ",null]""", new[] { "", " ", null }.ToJson(Formatting.None, new StripEmptyStringJsonConverter()));

    [Fact]
    public void A_text_that_does_not_read_is_not_logged()
    {
        using var log = new CapturedLog();

        Assert.Null(JsonSerializingUtil.DeserializeJsonStringToObject<Sample>("""{"Depth":"secret"}"""));
        // The log line has the type and the length of the 18 characters, but not the content.
        Assert.Equal("[GENERAL]: Deserialization of string failed in JSONSerializer. Type: Sample, length: 18", Assert.Single(log.Lines, line => line.Contains("Sample", StringComparison.Ordinal)));
    }
}
