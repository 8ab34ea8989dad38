using Avalonia.Controls;
using Corvane.Dives;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>Gases and tanks of the first selected dive, whose pressures and gases the diver can correct.</summary>
public partial class GasPanel : UserControl, IDetailPart
{
    private DetailServices? _services;
    private DiveLog? _dive;
    private string _diveId = "";

    /// <summary>
    /// The tanks that were added to this dive or shown for it. They stay when their only pressure is cleared, so that the diver can
    /// type another.
    /// </summary>
    private readonly HashSet<(int Index, bool IsRebreatherTank)> _kept = [];

    public GasPanel()
    {
        InitializeComponent();
        AddTank.Click += (_, _) =>
        {
            var shown = Tanks.Children.OfType<TankPanel>().Where(panel => !panel.Tank.IsRebreatherTank).Select(panel => panel.Tank.Index);
            var next = Enumerable.Range(0, DiveLogTankDataAssembler.TanksToSupport).Except(shown).First();
            _kept.Add((next, false));
            ShowTanks();
            Tanks.Children.OfType<TankPanel>().First(panel => panel.Tank.Index == next).BeginEdit();
        };
    }

    void IDetailPart.Connect(DetailServices services) => _services = services;

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        _dive = dives.Count > 0 ? dives[0] : null;
        var id = _dive is null ? "" : DiveLogSerialNumberUtil.GetDiveID(_dive);
        if (id != _diveId) _kept.Clear();
        _diveId = id;
        ShowTanks();
    }

    private void ShowTanks()
    {
        var profile = _dive is null ? null : TankView.ReadProfile(_dive);
        Scroll.IsVisible = profile is not null;
        NotAvailable.IsVisible = profile is null;
        var tanks = profile is null ? [] : TankView.Of(_dive!, profile, _kept);
        _kept.UnionWith(tanks.Select(tank => (tank.Index, tank.IsRebreatherTank)));

        // A panel that shows the same tank as before keeps the text being typed in it.
        var panels = Tanks.Children.OfType<TankPanel>().ToList();
        foreach (var gone in panels.Where(panel => !tanks.Any(tank => panel.IsFor(_diveId, tank)))) gone.Leave();
        var next = tanks.Select(tank => panels.Find(panel => panel.IsFor(_diveId, tank)) ?? new TankPanel(_services!.Cache, _diveId, tank)).ToList();
        if (!next.SequenceEqual(Tanks.Children))
        {
            Tanks.Children.Clear();
            Tanks.Children.AddRange(next);
        }

        for (var i = 0; i < next.Count; i++) next[i].Show(_dive!, tanks[i]);
        if (profile is null) return;
        AddTank.IsVisible = DiveEdits.MayEdit([_dive!]) && GasProfileRetriever.GasProfilesValidForDive(_dive!) && tanks.Count(tank => !tank.IsRebreatherTank) < profile.TankData.Count;
        Recorded.Section = new DetailSection("", RecordedGases.Of(_dive!, profile));
    }
}
