using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Uddf;

public sealed class UddfExportTests : IDisposable
{
    private static readonly UddfSite Reef = new("0c8e5f6a-5d0e-4a39-9b1f-0f6d6d3a2b11", "Shark & Yolanda", 27.7228, 34.2581) { Country = "Egypt", Region = "South Sinai" };

    private readonly FreshSettings _settings = new();
    private readonly CultureInfo _culture = CultureInfo.CurrentCulture;

    public static TheoryData<string, string> Places => new() { { "UTC", "en-US" }, { "Australia/Sydney", "de-DE" }, { "America/Los_Angeles", "th-TH" } };

    public void Dispose()
    {
        CultureInfo.CurrentCulture = _culture;
        _settings.Dispose();
    }

    [Theory]
    [MemberData(nameof(Places))]
    public void A_dive_comes_back_as_it_went_out(string zone, string culture)
    {
        using var place = new LocalTimeZone(zone);
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        foreach (var recorded in AllSampleDives())
        {
            var dive = Corvane.TestKit.StoredDives.Of(recorded);
            WriteNotes(dive.DiveLogDetails);
            var document = Export(dive);
            OlderInstallation.Read(document);

            var back = Import(document);

            Assert.Equal(Facts(dive), Facts(back));
            Assert.Equal(Profile(dive), Profile(back));
        }
    }

    private static IEnumerable<DiveLog> AllSampleDives() =>
    [
        .. SampleDives.ReefDives(), SampleDives.TrimixWreck(), SampleDives.RebreatherWall(), SampleDives.Freedives(), SampleDives.SidemountCave(),
        SampleDives.DeepRebreather(), SampleDives.InterruptedShoreDive(), SampleDives.KelpForest(), SampleDives.PartnerReef(), SampleDives.UnderIce(),
    ];

    private static void WriteNotes(DiveLogDetails details)
    {
        details.DiveNumber.Value = "12/3";
        details.Site.Value = Reef.Name;
        details.Location.Value = "Ras Mohammed";
        details.GnssEntryLocation.Value = MapWaypointSerializer.ConvertMapWaypointToString(new(Reef.Latitude, Reef.Longitude, Reef.Id));
        details.Buddy.Value = "Buehler, Ana";
        (details.Notes.Value, details.EnvironmentNotes.Value) = ("Great dive. Gas: 32 %\nSummary: <more> & \"better\"", "Gear: none of it");
        (details.GasNotes.Value, details.GearNotes.Value, details.IssueNotes.Value) = ("EAN32", "5 mm", "Mask 🤿\r\nleaked");
        details.AirTemperature.Value = 28.5.ToString(CultureInfo.CurrentCulture);
        (details.Symptoms.Value, details.Visibility.Value) = ("No", "20 m");
    }

    private static byte[] Export(DiveLog dive)
    {
        using var file = new MemoryStream();
        UDDFDiveExportCreator.Write(file, dive, dive.DiveLogSamples, id => id == Reef.Id ? Reef : null);
        return file.ToArray();
    }

    private static DiveLog Import(byte[] file)
    {
        var split = new UDDFFormatSplitter(() => new MemoryStream(file));
        var (document, logId) = Assert.Single(split.Split());
        OlderInstallation.Read(document);
        Assert.Equal(Reef, split.Sites[Reef.Id]);
        return LogDataCreation.CreateLogData("uddf", document, "dive.uddf", logId).Dive;
    }

    private static string Facts(DiveLog dive)
    {
        var (header, details) = (dive.DiveLogHeader, dive.DiveLogDetails);
        return new
        {
            details.DiveDate,
            header.Timestamp,
            dive.DiveLogFooter.DiveTimeInSeconds,
            Depth = Math.Round(UnitConverter.ConvertDepth(dive.DiveLogFooter.MaxDiveDepth, header.DepthUnitSystem, 0), 3),
            dive.FinalLog.Product,
            Serial = DiveLogSerialNumberUtil.GetSerialNumber(dive),
            header.FirmwareVersion,
            LogVersion = DiveLogMetaDataResolver.GetLogVersion(dive),
            header.DisplayMode,
            header.OCRecSubMode,
            DecoModel = DecoModelUtil.DecoModelString(header.DecoModel),
            header.GradientFactorLow,
            header.GradientFactorHigh,
            header.Salinity,
            header.SurfacePressure,
            header.SurfaceTime,
            Number = DiveLogMetaDataResolver.GetDiveNumber(dive),
            details.GnssEntryLocation.Value,
            Texts = new[]
            {
                details.Site, details.Location, details.Buddy, details.Notes, details.EnvironmentNotes, details.GasNotes, details.GearNotes, details.IssueNotes,
                details.AirTemperature, details.Symptoms, details.Visibility,
            }.Select(text => text.Value),
        }.ToJson(Newtonsoft.Json.Formatting.Indented);
    }

    private static IEnumerable<string> Profile(DiveLog dive)
        => from sample in DiveLogSampleTrimmer.GetDisplayableSamples(dive, dive.DiveLogSamples)
           let isFreedive = dive.DiveLogHeader.Mode == DiveLogModeUtils.MODE_FREEDIVE
           where sample.TimeSinceStartInSeconds > 0
           let si = DiveLogSampleUnitConverter.ToSIUnits(sample, dive)
           select FormattableString.Invariant(
               $"""
               {si.TimeSinceStartInSeconds} s {si.Depth:0.00} m {si.WaterTemperature} °C {(isFreedive ? "no gas" : $"{si.CurrentGasO2Percent}/{si.CurrentGasHePercent} {DiveLogModeUtils.GetCircuitModeName(dive, si.CircuitMode, si.CircuitSwitchType)}")}
               stop {si.NextStopDepth} m {si.NextStopTime} min, NDL {si.CurrentNoDecoLimit}, CNS {si.CentralNervousSystemPercentage},
               {string.Join('/', Enumerable.Range(0, 4).Select(tank => sample.Transmitter(tank) is { IsValid: true, Pressure: var pressure } ? pressure : 0))} psi
               """);
}
