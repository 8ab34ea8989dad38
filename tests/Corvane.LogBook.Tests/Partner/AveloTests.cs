using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Details;
using Corvane.LogBook.Partner;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Partner;

public sealed class AveloTests : IDisposable
{
    private readonly CultureInfo _former = CultureInfo.CurrentCulture;
    private readonly FreshSettings _settings = new();
    private readonly DiveLog _dive = StoredDives.Of(SampleDives.PartnerReef());

    public AveloTests() => CultureInfo.CurrentCulture = new("de-DE");

    public void Dispose()
    {
        CultureInfo.CurrentCulture = _former;
        _settings.Dispose();
    }

    [Fact]
    public void Every_sample_is_a_row_and_the_first_one_tells_of_the_dive()
    {
        var samples = _dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Take(3).ToArray();
        (samples[0].WaterTemperature, samples[0].Depth, samples[0].WAISensor0Pressure) = (21, 3.5f, 3_000);
        (samples[0].AveloBuoyancyGrams, samples[0].AveloRMV, samples[0].AveloPumpingStatus, samples[0].AveloGasPercentRemaining) = (32_767, 65_520, 1, 97);
        (samples[1].AveloRMV, samples[1].AveloPumpingStatus) = (1_550, 9);
        _dive.DiveLogSamples = [samples[0], new() { RawBytes = new byte[16] }, samples[1], samples[2]];

        var lines = AveloCsv.ConvertToAveloCsvString(_dive).Split(Environment.NewLine);

        Assert.Equal([14, 14, 10, 10], lines.Select(line => line.Split(',').Length));
        Assert.Equal($"{samples[0].TimeSinceStartInSeconds:0},3.5,206.84,294.15,97,0,10,32767,PURGING,294.15,0.9,74.5,1.5,10", lines[1]);
        Assert.Equal(("15.5", "NONE"), (lines[2].Split(',')[5], lines[2].Split(',')[8]));
        _dive.DiveLogSamples = [];
        Assert.Equal(lines[0] + Environment.NewLine, AveloCsv.ConvertToAveloCsvString(_dive));
    }

    [Fact]
    public void The_figures_are_in_the_divers_units()
    {
        (_dive.DiveLogHeader.AveloBodyWeight, _dive.DiveLogHeader.AveloTankSize, _dive.DiveLogFooter.AveloUserBuoyancyOffset) = (80, 11.1f, 300);
        var figures = _dive.InterpretedLogData;
        (figures.AveloMinBuoyancy, figures.AveloMaxBuoyancy, figures.AveloAverageBuoyancy) = (-700, 1_500, 32_760);
        (figures.AveloMinRMV, figures.AveloMaxRMV, figures.AveloMaxPressure) = (9.5f, 20, 4_000);
        Assert.Equal(
            ["80 kg", "1,5 kg", "0,9 kg F", "0 kg F", "-1 - 1,2 kg F", "11,1 L", "13,5 L/min", "9,5 - 20 L/min", "4000 PSI"], Values());

        Preferences.SetInt(SettingDefinitions.WEIGHT_UNITS_KEY, 1);
        Preferences.SetInt(SettingDefinitions.VOLUME_UNITS_KEY, 1);
        Assert.Equal(["176 lbs", "0,39 cu ft"], [Values()[0], Values()[5]]);
    }

    [Fact]
    public void Its_gas_is_breathed_on_an_open_circuit()
    {
        var gases = RecordedGases.Of(_dive, TankView.ReadProfile(_dive)!).ToDictionary(row => row.Label, row => row.Value);
        Assert.Equal(("21/00", "None"), (gases["dive_details/oc_used"], gases["dive_details/cc_used"]));
    }

    [Fact]
    public void What_no_sample_tells_is_not_known()
    {
        _dive.DiveLogSamples = [.. _dive.DiveLogSamples.Select(sample => sample with { Depth = 0 })];
        AveloUtil.CacheSampleValuesToDiveLog(_dive, _dive.DiveLogSamples);
        Assert.Equal(["--", "--", "--", "--"], new[] { 3, 4, 7, 8 }.Select(i => Values()[i]));
        _dive.InterpretedLogData = new();
        Assert.Equal(["--", "--", "--", "--"], new[] { 3, 4, 7, 8 }.Select(i => Values()[i]));
    }

    [Fact]
    public void The_divers_answer_is_kept_and_what_has_been_sent_too()
    {
        var account = new UserAccount("ines", new("ines") { Email = "ines@example.org" });
        Assert.True(AveloPermissions.CanShowAveloExportUI(account));
        Assert.False(AveloPermissions.UserHasGivenExportPermission(account) || AveloPermissions.UserHasRejectedAveloPermissions(account));
        account.Config.AveloUserData = new() { SentDivesTracker = { ["5A21C36F"] = 231 } };

        AveloPermissions.UserGaveExportPermissions(account);
        Assert.True(AveloPermissions.UserHasGivenExportPermission(account));
        AveloPermissions.UserDeclinedExportPermissions(account);
        Assert.True(AveloPermissions.UserHasRejectedAveloPermissions(account));
        Assert.Equal(231u, account.Config.AveloUserData!.SentDivesTracker["5A21C36F"]);
    }

    private string[] Values() => [.. AveloFacts.Of(_dive).SelectMany(section => section.Rows).Select(row => DisplayText.Plain(row.Value))];
}
