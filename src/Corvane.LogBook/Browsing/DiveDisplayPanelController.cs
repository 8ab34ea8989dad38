using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Browsing;

/// <summary>
/// Hands the selected dives to every panel that shows them, again whenever the selection, the dives, a setting or the
/// language changes. A panel joins when it comes on screen, gets the current dives at once, and leaves with it.
/// </summary>
public sealed class DiveDisplayPanelController : IDisposable
{
    /// <summary>Samples are read for no more dives than this, however many are selected.</summary>
    public const int MaxDivesToFetchSamplesFor = 50;

    private readonly ILocalCache _localCache;
    private readonly SelectionState _selectionState;
    private readonly List<IWannaDisplayTheseDives> _panels = [];
    private readonly List<IWannaDisplayTheseDivesWithSamples> _samplePanels = [];
    private CancellationTokenSource _samplesLoad = new();

    /// <summary>The dive sites of the selected dives when these were last shown, as far as they have profiles on screen.</summary>
    private IReadOnlyList<GeolocationSite?> _shownSites = [];

    public DiveDisplayPanelController(ILocalCache localCache, SelectionState selectionState)
    {
        (_localCache, _selectionState) = (localCache, selectionState);
        localCache.Invalidated += FollowDives;
        localCache.ShownRenewed += ShowRenewed;
        selectionState.OnDivesSelected += FollowSelection;
        Settings.SettingsChanged += ReloadDisplay;
        LocalizeHelper.LanguageChanged += ReloadDisplay;
    }

    public void Dispose()
    {
        _localCache.Invalidated -= FollowDives;
        _localCache.ShownRenewed -= ShowRenewed;
        _selectionState.OnDivesSelected -= FollowSelection;
        Settings.SettingsChanged -= ReloadDisplay;
        LocalizeHelper.LanguageChanged -= ReloadDisplay;
        _samplesLoad.Cancel();
        _samplesLoad.Dispose();
    }

    public void Join(IWannaDisplayTheseDives panel)
    {
        _panels.Add(panel);
        Show([panel], SelectedDives());
    }

    public void Join(IWannaDisplayTheseDivesWithSamples panel)
    {
        _samplePanels.Add(panel);
        // Loads anew for all panels, as a load that has begun may leave out the new one.
        ShowWithSamples(SelectedDives());
    }

    public void Leave(IWannaDisplayTheseDives panel) => _panels.Remove(panel);

    public void Leave(IWannaDisplayTheseDivesWithSamples panel) => _samplePanels.Remove(panel);

    /// <summary>Dive sites have come, gone, or been renamed. Reloads only if the dives on screen have others now.</summary>
    public void FollowDiveSites()
    {
        if (!FindSites(SelectedDives()).SequenceEqual(_shownSites)) ReloadDisplay();
    }

    public void ReloadDisplay()
    {
        var dives = SelectedDives();
        _shownSites = FindSites(dives);
        Show([.. _panels], dives);
        ShowWithSamples(dives);
    }

    /// <summary>Reloads profiles only if a dive that shows one has changed, and nothing for dives that aren't selected.</summary>
    private void FollowDives(object? sender, InvalidateEvent e)
    {
        var changed = e.Ids.ToHashSet();
        if (e.InvalidateAll || _selectionState.SelectedDives.Take(MaxDivesToFetchSamplesFor).Any(changed.Contains)) ReloadDisplay();
        else if (_selectionState.SelectedDives.Any(changed.Contains)) Show([.. _panels], SelectedDives());
    }

    /// <summary>While the log book is read anew, the cache hands out dives only to those who edit them.</summary>
    private void ShowRenewed()
    {
        List<DiveLog> dives = [.. _selectionState.SelectedDives.Select(_localCache.GetDiveToEdit).OfType<DiveLog>()];
        if (dives.Count > 0 && dives.Count == _selectionState.SelectedDives.Count) Show([.. _panels], dives);
    }

    private void FollowSelection(IReadOnlyList<string> ids)
    {
        ReloadDisplay();
        if (ids.Count > 0) MachinePorts.Usage.RegisterDiveView(edited: false);
    }

    private IReadOnlyList<DiveLog> SelectedDives() => _localCache.GetDiveLogsByIds(_selectionState.SelectedDives);

    private static IReadOnlyList<GeolocationSite?> FindSites(IEnumerable<DiveLog> dives) => [.. dives.Take(MaxDivesToFetchSamplesFor).Select(DivePlace.FindSite)];

    private static void Show(IReadOnlyList<IWannaDisplayTheseDives> panels, IReadOnlyList<DiveLog> dives)
    {
        if (dives.Count > 0) ForEach(panels, panel => panel.DisplayDives(dives), panel => panel.HideDisplay());
        else ForEach(panels, panel => panel.HideDisplay());
    }

    private void ShowWithSamples(IReadOnlyList<DiveLog> dives)
    {
        _samplesLoad.Cancel();
        _samplesLoad.Dispose();
        _samplesLoad = new CancellationTokenSource();
        if (dives.Count == 0)
        {
            ForEach([.. _samplePanels], panel => panel.HideDisplay());
            return;
        }

        ForEach([.. _samplePanels], panel => panel.SetLoadingDives());
        if (_samplePanels.Count > 0) _ = LoadSamples([.. dives.Take(MaxDivesToFetchSamplesFor)], dives.Count, _samplesLoad.Token);
    }

    private async Task LoadSamples(IReadOnlyList<DiveLog> dives, int selectedCount, CancellationToken cancellation)
    {
        IReadOnlyList<IReadOnlyList<DiveLogSample>>? samples = null;
        try
        {
            samples = await PatientRead.Run<IReadOnlyList<IReadOnlyList<DiveLogSample>>>(
                () => [.. dives.Select(dive =>
                {
                    cancellation.ThrowIfCancellationRequested();
                    return _localCache.GetRawDiveLogRecords(DiveLogSerialNumberUtil.GetDiveID(dive));
                })],
                onWait: () => Tell(panel => panel.SetLogBookInUse()),
                cancellation);
        }
        catch (Exception) when (cancellation.IsCancellationRequested)
        {
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The selected dives show no profile: {ex}", LogManager.LOGLEVEL.ERROR);
        }

        if (samples is null) Tell(panel => panel.HideDisplay());
        else Tell(panel => panel.DisplayDives(dives, samples, selectedCount), panel => panel.HideDisplay());

        void Tell(Action<IWannaDisplayTheseDivesWithSamples> show, Action<IWannaDisplayTheseDivesWithSamples>? hide = null) => EventProcessor.instance.QueueEvent(() =>
        {
            // Only the newest selection is shown.
            if (!cancellation.IsCancellationRequested) ForEach([.. _samplePanels], show, hide);
        });
    }

    /// <summary>
    /// One panel's fault does not keep the dives from the others. A panel that cannot show them must not go on showing the
    /// dives before them.
    /// </summary>
    private static void ForEach<T>(IReadOnlyList<T> panels, Action<T> show, Action<T>? hide = null)
    {
        foreach (var panel in panels)
        {
            try
            {
                show(panel);
            }
            catch (Exception ex)
            {
                LogManager.Trace($"{panel?.GetType().Name} shows no dive: {ex}", LogManager.LOGLEVEL.ERROR);
                if (hide is not null) ForEach([panel], hide);
            }
        }
    }
}
