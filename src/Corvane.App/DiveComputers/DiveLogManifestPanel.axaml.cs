/*
 * Lists the dives that a dive computer reports and starts downloads of the chosen ones. Follow
 * creates the ManifestList for the agent, and the buttons, the download observer and the progress
 * event all work on that list. Most changes go to the list first and are then shown by a refresh,
 * which reads entries, filter and number of chosen dives back from it. Follow and Unfollow must
 * come in pairs, since they add and remove the same two handlers.
 */
using System.Collections.Specialized;
using Avalonia.Controls;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using static Corvane.LogBook.DiveComputers.DiveComputerDownloadHandlerFactory;

namespace Corvane.App.DiveComputers;

/// <summary>The dives on a dive computer, from which the diver chooses those to download.</summary>
public sealed partial class DiveLogManifestPanel : DiveComputerPage
{
    /// <summary>
    /// Null until Follow has run. The handlers that use it with an exclamation mark rely on that
    /// order; only the filter function copes with null.
    /// </summary>
    private ManifestList? _dives;

    public DiveLogManifestPanel()
    {
        InitializeComponent();
        Scroller.FilterFunction = text => _dives?.Filter(text);
        Scroller.Picked += entry =>
        {
            _dives!.Pick((ManifestEntry)entry);
            Refresh();
        };
        AdvancedOptionsButton.Click += (_, _) => AdvancedOptions.IsVisible = !AdvancedOptions.IsVisible;
        ShowBadDivesButton.OnValueChanged += isOn =>
        {
            _dives!.ShowsBadDives = isOn;
            Refresh();
        };
        SelectAllButton.Click += (_, _) =>
        {
            // Takes what the scroller shows and not all of _dives.Entries.
            _dives!.PickAll(Scroller.Shown.Cast<ManifestEntry>());
            Refresh();
        };
        DownloadButton.Click += (_, _) => _ = Download(Module.Downloads.GetHandler(Agent, TypeOfHandler.QNF));
        DiagnosticsButton.Click += (_, _) => _ = Download(Module.Downloads.GetHandler(Agent, TypeOfHandler.Diagnostic), isDiagnostic: true);
        DownloadToFileButton.Click += (_, _) => _ = DownloadToFile();
        DeleteFromManifest.Click += (_, _) => Change(_dives!.DeleteChosenDives);
        ClearCacheButton.Click += (_, _) => Change(_dives!.Clear);
    }

    protected override bool IsOver => !Agent.IsConnected;

    protected override void Follow()
    {
        base.Follow();
        _dives = new ManifestList(Agent);
        Agent.DownloadsManagement.AddDiveLogListObserver(FollowDownloads);
        // Unfollow can remove this handler only while Agent is still the same object, because it
        // unsubscribes through that property.
        Agent.ConnectionRelay.OnDCTransferProgress += ShowProgress;
        // Dive computers with this feature have sent their list of dives when they were connected.
        if (!DCAgentUtil.IsFullQuickConnctSupport(Agent) && Agent.HasReadList != false) _ = DiveLogDownloadUtil.QueueManifest(Agent);
    }

    protected override void Unfollow()
    {
        base.Unfollow();
        Agent.DownloadsManagement.RemoveDiveLogListObserver(FollowDownloads);
        Agent.ConnectionRelay.OnDCTransferProgress -= ShowProgress;
    }

    protected override void Refresh()
    {
        // Comes first, because the filter, the entries and the number of chosen dives below are
        // read from the reloaded list.
        _dives!.Reload();
        Scroller.ShowsFilter = _dives.HasFilter;
        Scroller.Update(_dives.Entries);
        var text = LocalizeHelper.Get("dc_bt/download_dives");
        // With three dives chosen the button reads as the text followed by "(3)"; with none it is
        // the bare text.
        DownloadButton.Content = _dives.ChosenCount > 0 ? $"{text} ({_dives.ChosenCount})" : text;
        DownloadButton.IsEnabled = DownloadToFileButton.IsEnabled = DiagnosticsButton.IsEnabled = !Agent.DCCommandQ.WillCurrentCommandDisconnect();
        DeleteFromManifest.IsEnabled = _dives.ChosenCount > 0;
        ShowFailure(Failure);
        DownloadToFileButton.IsVisible = DiagnosticsButton.IsVisible = Agent.SupportedLogFormat == LogSupportedFormat.QuilletNativeFormat;
    }

    /// <summary>Changes the list and shows that at once, while the file is still being written.</summary>
    private void Change(Func<Task> change)
    {
        // Runs up to its first incomplete await before Update is called, so the list itself has to
        // change in that stretch to be shown at once.
        _ = change();
        Update();
    }

    private void FollowDownloads(object? sender, NotifyCollectionChangedEventArgs e)
    {
        _dives!.FollowQueue(e);
        Update();
    }

    private void ShowProgress(int current, int total, float fraction) => _dives!.ShowProgress(fraction);

    private async Task Download(DiveComputerDownloadHandler handler, bool isDiagnostic = false)
    {
        // Both are taken before the first await, so the download keeps to this agent and these
        // dives even if the page changes while a file dialog is open.
        var (agent, records) = (Agent, _dives!.GetChosenDives(isDiagnostic));
        if (records.Count == 0)
        {
            // With no dives chosen, a list that is known not to have been read (false, not null)
            // leads to connecting; otherwise the diver is asked to select dives.
            if (agent.HasReadList == false) await Connect();
            else await DiveComputerDialogues.ShowSelectDives();
            return;
        }

        // Without a file path nothing is queued, and the choice of dives stays as it was.
        if (handler is QNFToFileDownloadHandler file && !await file.SetFilePath()) return;
        // Awaited only at the end, so that the cleared choice is shown while the download is still
        // running.
        var download = Module.Download(agent, records, handler);
        _dives.ClearChoice();
        Update();
        await download;
    }

    private Task DownloadToFile() => Download(new QNFToFileDownloadHandler(Agent));
}
