using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.LogBook.Printing;
using Corvane.LogBook.Store;
using Corvane.LogBook.Tests.Uddf;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class GasConsumptionTests : IDisposable
{
    private static readonly GasMix Air = new(21, 0), Nitrox = new(32, 0), Half = new(50, 0), Trimix = new(18, 45), Oxygen = new(100, 0);

    /// <summary>In bar a minute at the surface; none for a tank that was only carried.</summary>
    private static readonly Dictionary<string, (DiveLog Dive, (string Gas, double? Consumption)[] Tanks)> Known = new()
    {
        ["sidemount"] = (
            SteadyDive.Of(1, new(40, 25, Air, 0.75, 0.75, 0), new(10, 6, Oxygen, 0, 0, 3)),
            [("OC/BO 21/0", 0.75), ("OC/BO 21/0", 0.75), ("OC/BO 100/0", 3)]),
        ["travel gas"] = (
            SteadyDive.Of(2, new(4, 20, Nitrox, 0, 2), new(25, 50, Trimix, 1, 0)),
            [("OC/BO 18/45", 1), ("OC/BO 32/0", 2)]),
        ["air break"] = (
            SteadyDive.Of(3, new(25, 45, Trimix, 1.2, 0), new(12, 9, Half, 0, 2), new(5, 6, Trimix, 1.2, 0), new(12, 6, Half, 0, 2)),
            [("OC/BO 18/45", 1.2), ("OC/BO 50/0", 2)]),
        ["bailout to the gas of the loop"] = (
            SteadyDive.Of(4, new(40, 40, Trimix, 0.1, 0) { IsOnLoop = true }, new(15, 12, Trimix, 0, 1.5)),
            [("CC/BO 18/45", 0.1), ("OC/BO 18/45", 1.5)]),
        ["stage opened after the switch to it"] = (
            SteadyDive.Of(5, new(3, 20, Trimix, 1.2, 0), new(22, 45, Trimix, 1.2, 0) { SentBar = 20 }, new(0.5, 20, Half, 0, 2) { SentBar = 20 }, new(20, 10, Half, 0, 2)),
            [("OC/BO 18/45", 1.2), ("OC/BO 50/0", 2)]),
        ["not heard during the switch"] = (
            SteadyDive.Of(6, new(12, 45, Trimix, 0, 1.2), new(13, 45, Trimix, 0, 1.2) { SentBar = 0 }, new(2, 20, Half, 2, 0) { SentBar = 0 }, new(20, 10, Half, 2, 0)),
            [("OC/BO 50/0", 2), ("OC/BO 18/45", 1.2)]),
        ["stage that got cold before it was breathed, and a reserve"] = (
            SteadyDive.Carrying([Air, Half, Nitrox], 7, new(3, 30, Air, 1.2, 1.5, 1.5), new(27, 30, Air, 1.2, 0, 0), new(4, 20, Half, 0, 1, 0)),
            [("OC/BO 21/0", 1.2), ("OC/BO 50/0", 2.5), ("OC/BO 32/0", null)]),
        ["travel gas, stage and untouched oxygen"] = (
            SteadyDive.Carrying([Trimix, Nitrox, Half, Oxygen], 8, new(4, 20, Nitrox, 0, 2, 0, 0.1), new(25, 50, Trimix, 1, 0, 0, 0), new(8, 15, Half, 0, 0, 2, 0)),
            [("OC/BO 18/45", 1), ("OC/BO 32/0", 2), ("OC/BO 50/0", 2), ("OC/BO 100/0", null)]),
        // The time on a gas is that which the dive computer was set to it.
        ["late switches"] = (
            SteadyDive.Carrying(
                [Trimix, Nitrox, Half], 9,
                new(4, 20, Nitrox, 0, 4, 0), new(8, 45, Nitrox, 1, 0, 0), new(12, 45, Trimix, 1, 0, 0), new(3, 20, Trimix, 0, 0, 2), new(8, 12, Half, 0, 0, 2)),
            [("OC/BO 18/45", 1.48), ("OC/BO 32/0", 0.85), ("OC/BO 50/0", 3)]),
        ["rebreather with untouched bailout"] = (
            SteadyDive.Carrying([Trimix, Trimix, Half], 10, new(4, 40, Trimix, 0.1, 0.6, 0.6) { IsOnLoop = true }, new(36, 40, Trimix, 0.1, 0, 0) { IsOnLoop = true }),
            [("CC/BO 18/45", 0.1), ("OC/BO 18/45", null), ("OC/BO 50/0", null)]),
        ["only the untouched bailout has a transmitter"] = (
            SteadyDive.Carrying([Half], 11, new(4, 40, Trimix, 0.7) { IsOnLoop = true }, new(36, 40, Trimix, 0) { IsOnLoop = true }),
            [("OC/BO 50/0", null)]),
        ["little diluent, oxygen and untouched bailout"] = (
            SteadyDive.Carrying(
                [Trimix, Oxygen, Trimix], 13, new(5, 40, Trimix, 0.54, 0.12, 0.14) { IsOnLoop = true }, new(45, 40, Trimix, 0, 0.11, 0) { IsOnLoop = true }),
            [("CC/BO 18/45", 0.05), ("CC/BO 100/0", null), ("OC/BO 18/45", null)]),
        ["only oxygen and little diluent have transmitters"] = (
            SteadyDive.Carrying([Oxygen, Trimix], 14, new(3, 20, Trimix, 0.12, 0.6) { IsOnLoop = true }, new(3, 40, Trimix, 0.12, 0.6) { IsOnLoop = true }, new(45, 40, Trimix, 0.11, 0) { IsOnLoop = true }),
            [("CC/BO 100/0", null), ("CC/BO 18/45", 0.06)]),
        ["oxygen and diluent, and bailout at the end"] = (
            SteadyDive.Carrying(
                [Oxygen, Trimix, Half], 12,
                new(5, 20, Trimix, 0.1, 0.5, 0) { IsOnLoop = true }, new(5, 40, Trimix, 0.1, 0.6, 0) { IsOnLoop = true }, new(60, 30, Trimix, 0.1, 0, 0) { IsOnLoop = true },
                new(10, 10, Half, 0, 0, 2)),
            [("CC/BO 100/0", null), ("CC/BO 18/45", 0.08), ("OC/BO 50/0", 2)]),
    };

    private readonly FreshSettings _settings = new();

    public static TheoryData<string> Dives => [.. Known.Keys];

    public void Dispose() => _settings.Dispose();

    [Theory]
    [MemberData(nameof(Dives))]
    public void Each_tank_shows_its_gas_and_what_was_breathed_from_it(string name)
    {
        var (recorded, breathed) = Known[name];
        Settings.SetTankUnits((int)SettingDefinitions.TankUnits.Bar);
        var dive = Corvane.TestKit.StoredDives.Of(recorded);
        var copy = UddfExportTests.Copy(dive);
        DiveLogDetailsPatcher.UpdateDiveDetailsToMinVersion(copy);
        foreach (var log in new[] { dive, copy })
        {
            var tanks = TankView.Of(log, TankView.ReadProfile(log)!, []);
            var paper = DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(log).TextFieldsDictionary;
            Assert.Equal(breathed.Select(tank => tank.Gas), tanks.Select(tank => tank.Gases[tank.GasIndex].Split(" (")[0]));
            Assert.DoesNotContain(LocalizeHelper.Get("common/none"), tanks.Select(tank => tank.Transmitter));
            foreach (var (tank, (_, expected)) in tanks.Zip(breathed))
            {
                foreach (var shown in new[] { tank.Consumption, paper[$"tank{tank.Index + 1}_average_sac"]! })
                    Assert.Equal(expected ?? double.NaN, double.TryParse(shown.Split(' ')[0], CultureInfo.CurrentCulture, out var number) ? number : double.NaN, (expected ?? 1) * 0.02);
            }
        }
    }
}
