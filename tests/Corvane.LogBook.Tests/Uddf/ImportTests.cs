using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Uddf;

public sealed class ImportTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    public void Dispose() { _folder.Dispose(); _settings.Dispose(); }

    [Fact]
    public void Try()
    {
        File.WriteAllBytes(_folder.File("a.uddf"), new ForeignUddf().Write(SampleDives.Daily(3)));
        foreach (var log in ImportDiveUtil.ReadUDDF(_folder.File("a.uddf")))
        {
            var (row, dive) = LogDataCreation.CreateLogData(log.Format, log.Bytes, log.FileName, log.OtherData);
            File.WriteAllBytes("/tmp/i16-uddf-try/doc.xml", log.Bytes);
            File.WriteAllText("/tmp/i16-uddf-try/dive.json", dive.ToJson(Newtonsoft.Json.Formatting.Indented) + dive.DiveLogSamples.ToJson(Newtonsoft.Json.Formatting.Indented));
            TestContext.Current.SendDiagnosticMessage(row.log_id);
        }
    }

    [Fact]
    public void Out()
    {
        foreach (var (i, recorded) in new[] { SampleDives.SidemountCave(), SampleDives.Freedives(), SampleDives.RebreatherWall(), SampleDives.TrimixWreck(), SampleDives.KelpForest() }.Index())
        {
            var dive = Corvane.TestKit.StoredDives.Of(recorded);
            using var file = File.Create($"/tmp/i16-uddf-try/out{i}.uddf");
            Corvane.LogBook.Uddf.UDDFDiveExportCreator.Write(file, dive, dive.DiveLogSamples, _ => null);
        }
    }
}
