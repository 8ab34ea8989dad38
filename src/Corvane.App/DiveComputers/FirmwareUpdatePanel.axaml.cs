/*
 * Shows the installed firmware, what the catalogue offers and the progress of an upload. Follow
 * starts fetching the catalogue, and Refresh works out the whole page from the cached response,
 * the command queue and the two flags. Whoever changes a flag calls Update afterwards, so that
 * text and buttons keep up with it.
 */
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>The page to update or change a dive computer's firmware. It closes when the dive computer disconnects to install it.</summary>
public sealed partial class FirmwareUpdatePanel : DiveComputerPage
{
    private bool _isFetching;
    private bool _isAsking;

    public FirmwareUpdatePanel()
    {
        InitializeComponent();
        Help.Click += (_, _) => _ = DiveComputerDialogues.ShowFirmwareTroubleShooting();
        FirmwareUpdateButton.Click += (_, _) => _ = Ask(FirmwareSupportUtil.OfferUpdate);
        SetFirmwareLanguageButton.Click += (_, _) => _ = Ask(FirmwareSupportUtil.OfferLanguages);
        UpdateFirmwareFromFileButton.Click += (_, _) => _ = ApplicationDialogues.Guard(UpdateFromFile);
    }

    protected override bool IsOver => !Agent.IsConnected;

    protected override void Follow()
    {
        base.Follow();
        Running.Follow(Agent);
        // Not awaited, but _isFetching is already set when this call returns, so a refresh that
        // follows can tell that the list is being fetched.
        _ = FetchCatalogue();
    }

    protected override void Refresh()
    {
        var computer = Agent.CachedLinkedDevice;
        Installed.Text = LocalizeHelper.Format("dc_bt/f_dc_fw_0", $"{computer.FirmwareVersion} {computer.FirmwareLanguage}");
        var update = FirmwareSupportUtil.FindUpdate(Agent, Module.Firmware);
        // The order of the cases matters. A known update is shown even during a fetch, "no update"
        // needs a successful response, and a missing or failed response ends in the last text.
        Offer.Text = update is not null ? DiveComputerDialogues.DescribeFirmware(update.Version, Agent)
            : _isFetching ? LocalizeHelper.Get("dc_bt/firmware_retrieve_firmware_list")
            : Module.Firmware.CacheData.LastFetchResponse is { Success: true } ? LocalizeHelper.Get("dc_bt/no_firmware_update_available")
            : LocalizeHelper.Get("dc_bt/could_not_fetch_updates");
        FirmwareUpdateButton.Classes.Set("accent", update is not null);

        var isSending = Agent.DCCommandQ.CurrentCommand()?.SubjectId == CommandEvent.UPLOAD_FIRMWARE;
        Running.IsVisible = isSending;
        // Only read while an upload is the current command, so that there is a first task to show.
        if (isSending) Running.Show(DiveComputerTask.GetAll(Agent.DCCommandQ)[0]);
        FirmwareUpdateButton.IsEnabled = Others.IsEnabled = !_isAsking && !Agent.DCCommandQ.WillCurrentCommandDisconnect();
    }

    /// <summary>Fetches the list of available firmware, since the last attempt may have failed.</summary>
    private async Task FetchCatalogue()
    {
        // Stays false if an earlier response succeeded: the list is fetched again all the same,
        // but the page keeps its text meanwhile.
        _isFetching = Module.Firmware.CacheData.LastFetchResponse is not { Success: true };
        await Module.Firmware.FetchXmlDataAsync();
        _isFetching = false;
        Update();
    }

    /// <summary>Asks the server with the buttons disabled. It may take its time, and a second click would ask twice.</summary>
    private async Task Ask(Func<DCDeviceAgent, FirmwareCache, Task> offer)
    {
        _isAsking = true;
        Update();
        try
        {
            await offer(Agent, Module.Firmware);
        }
        finally
        {
            // In the finally block, so that the buttons come back also when the offer throws.
            _isAsking = false;
            Update();
        }
    }

    private async Task UpdateFromFile()
    {
        // Kept from before the dialogs, so the file goes to the dive computer for which the diver
        // confirmed it.
        var agent = Agent;
        // The file is asked for only after the confirmation, and a null path ends the update.
        if (await DiveComputerDialogues.ConfirmFirmwareFileUpdate() && await FirmwareHelper.BrowseForFirmwareFile() is { } path)
            await FirmwareSupportUtil.UpdateFirmwareFromFile(path, agent);
    }
}
