using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class TankViewTests : IDisposable
{
    private readonly CultureInfo _formerCulture = CultureInfo.CurrentCulture;
    private readonly FreshSettings _settings = new();
    private readonly DiveLog _dive = StoredDives.Of(SampleDives.TrimixWreck());
    private readonly MemoryCache _cache;

    public TankViewTests() => _cache = new MemoryCache(_dive);

    public void Dispose()
    {
        CultureInfo.CurrentCulture = _formerCulture;
        _settings.Dispose();
    }

    [Theory]
    [InlineData("en-US", SettingDefinitions.TankUnits.Bar, "200", "2900.75", "200")]
    [InlineData("de-DE", SettingDefinitions.TankUnits.Bar, "200,5", "2908.01", "200,5")]
    [InlineData("de-DE", SettingDefinitions.TankUnits.PSI, "2900,75", "2900.75", "2900,75")]
    [InlineData("en-US", SettingDefinitions.TankUnits.PSI, "3000", "3000", "3000")]
    [InlineData("en-US", SettingDefinitions.TankUnits.Bar, "full", "", "")]
    public void A_typed_pressure_is_stored_in_psi_and_read_back_in_the_divers_unit(
        string culture, SettingDefinitions.TankUnits unit, string typed, string stored, string shown)
    {
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        Settings.SetTankUnits((int)unit);
        Tanks()[0].SetPressure(_cache, isStart: true, typed);

        Assert.Equal(stored, TankView.ReadProfile(_dive)!.TankData[0].StartPressurePSI);
        Assert.Equal(stored, _dive.DiveLogDetails.TankPressures(0).Start.Value);
        Assert.Equal(shown, Tanks()[0].StartPressure);
    }

    [Fact]
    public void The_same_pressure_again_is_no_edit()
    {
        var tank = Tanks()[0];
        tank.SetPressure(_cache, isStart: false, tank.EndPressure);
        tank.SetGas(_cache, tank.GasIndex);
        Assert.Empty(_cache.Saved);
    }

    [Fact]
    public void An_added_tank_stays_once_it_has_a_pressure()
    {
        var used = Tanks().Count;
        Tanks(4).Single(tank => tank.StartPressure.Length == 0).SetPressure(_cache, isStart: true, "3000");
        Assert.Equal(used + 1, Tanks().Count);
        Assert.Equal(used + 1, Tanks(4).Count);
    }

    private IReadOnlyList<TankView> Tanks(params int[] added) => TankView.Of(_dive, TankView.ReadProfile(_dive)!, added);
}
