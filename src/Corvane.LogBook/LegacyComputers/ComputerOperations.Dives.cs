using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <content>Dives and diagnostics.</content>
public sealed partial class ComputerOperations
{
    private static readonly TimeSpan BetweenLooks = TimeSpan.FromSeconds(0.2);

    /// <summary>The oldest dive computers give all dives at once. Of the others the diver chooses some.</summary>
    public async Task DownloadDives()
    {
        _loading.Show();
        await SpeedUp();
        _manager.StartDiveLogFlow();
    }

    public async Task DownloadDiagnostics()
    {
        var warning = new Alert("dc_bt/diagnostics_click_warning", "dc_bt/download_diagnostics", AlertIcon.Info, "common/download", "common/back");
        if (await MachinePorts.Dialogs.Show(warning, _connection.Token) != AlertAnswer.Affirmed) return;
        _loading.Show();
        await SpeedUp();
        _manager.UploadDiagnosticsManifest();
    }

    private async void ChooseDives(IReadOnlyList<ManifestRecord> records)
    {
        var (isDiagnostic, connection) = (_connector.State == ConnectorTransferState.DiagnosticLogTransfer, _connection.Token);
        var rows = _rows.GetRows(records, Computer, await GetDiveLogs(connection));
        if (connection.IsCancellationRequested) return;
        _loading.Hide();
        // Support may need the diagnostics of any dive.
        var offered = isDiagnostic ? new([.. rows.ManifestRecordDtos.Select(row => row with { DownloadedPreviously = false })]) : rows;
        if (!offered.Offered(withExistingDives: false).Any())
        {
            await DiveComputerDialogues.ShowNoNewDivesToDownload();
            return;
        }

        if (await _services.ChooseDives(offered, connection) is not { Count: > 0 } chosen || connection.IsCancellationRequested) return;
        _loading.Show(chosen.Count);
        _manager.DownloadAllDiveLogs(chosen);
    }

    private static uint GetSerialNumber(DiveComputer computer)
        => uint.TryParse(computer.SerialNumber, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var number) ? number : 0;

    /// <summary>The log book may still be read. Which dives are new can be said only then.</summary>
    private async Task<IReadOnlyList<DiveLog>> GetDiveLogs(CancellationToken connection)
    {
        while (!connection.IsCancellationRequested)
        {
            if (_services.GetDiveLogs(GetSerialNumber(Computer)) is { } dives) return dives;
            await MachinePorts.MainLoop.Delay(BetweenLooks, connection).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
        }

        return [];
    }

    private void EndDownload(DownloadEnd end)
    {
        _loading.Hide();
        if (end.Message is { } message) _ = Tell(message, end.IsComplete ? "dc_bt/on_dive_downloaded_download_complete" : "dc_bt/download_dives");
    }
}
