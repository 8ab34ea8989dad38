/*
 * Connects the switches and buttons of the page to the actions on one dive computer, and shows
 * what it can do and what is known about it. Refresh rereads everything from Agent and Module: the
 * two switches, then the customization, then the facts. The click handlers start tasks that are
 * not awaited. Those that ask the diver something first keep their own reference to the agent, so
 * that the answer applies to the computer the question was about.
 */
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>The page with a dive computer's settings, such as its name and start-up picture, and with its technical details.</summary>
public sealed partial class DCMorePanel : DiveComputerPage
{
    /// <summary>
    /// The handlers read Agent and Module when they run, not here, so the page can be constructed
    /// before either is set.
    /// </summary>
    public DCMorePanel()
    {
        InitializeComponent();
        AutoConnect.OnValueChanged += isOn => _ = ApplicationDialogues.Guard(() => Options.SetAutoConnect(isOn));
        AutoDownload.OnValueChanged += isOn => _ = ApplicationDialogues.Guard(() => Options.SetAutoDownload(isOn));
        ChangeDiveComputerNameButton.Click += (_, _) => _ = ApplicationDialogues.Guard(ChangeName);
        SetStartupTextButton.Click += (_, _) => _ = SetStartupText();
        SetStartupImageButton.Click += (_, _) => _ = SetStartupImage();
        StartupImageHelp.Click += (_, _) => _ = DiveComputerDialogues.ShowStartupImageHelp();
        RevertStartupImageButton.Click += (_, _) => _ = DiveComputerCustomize.RevertStartupImage(Agent);
        EnableAiButton.Click += (_, _) => _ = DiveComputerCustomize.SetEnableAiAvailable(Agent);
        OpenSupportUrl.Click += (_, _) => ButtonUrlOpener.OpenURL(Module.Firmware.GetProductPageUrlForDevice(Agent.CachedLinkedDevice.DeviceName));
        Forget.Click += (_, _) => _ = ApplicationDialogues.Guard(ForgetComputer);
    }

    /// <summary>
    /// Built anew at each use, so it goes with the Agent and Module of that moment.
    /// </summary>
    private DiveComputerOptions Options => new(Agent, Module);

    protected override void Refresh()
    {
        (AutoConnect.IsVisible, AutoConnect.IsChecked) = (Options.HasAutoConnect, Options.AutoConnect);
        (AutoDownload.IsVisible, AutoDownload.IsChecked, AutoDownload.IsEnabled) = (Options.HasAutoDownload, Options.AutoDownload, Options.CanAutoDownload);
        ShowCustomization();
        ShowInfo();
    }

    /// <summary>
    /// Either the customization or the request to connect first is visible, never both. Inside the
    /// panel, visibility follows what the computer offers, and being enabled follows the command
    /// queue.
    /// </summary>
    private void ShowCustomization()
    {
        (CustomizePanel.IsVisible, ConnectFirst.IsVisible) = (Agent.IsConnected, !Agent.IsConnected);
        SetStartupTextButton.IsVisible = DiveComputerCustomize.IsStartupTextAvailable(Agent);
        StartupImage.IsVisible = RevertStartupImageButton.IsVisible = DiveComputerCustomize.IsStartupImageAvailable(Agent);
        EnableAiButton.IsVisible = Agent.EnableAiAvailable;
        var isTaken = Agent.DCCommandQ.WillCurrentCommandDisconnect();
        // These three are blocked only by a command that will end in a disconnection.
        SetStartupTextButton.IsEnabled = RevertStartupImageButton.IsEnabled = EnableAiButton.IsEnabled = !isTaken;
        // Stricter than the others: any ongoing command blocks sending a new picture, even one
        // that keeps the connection.
        SetStartupImageButton.IsEnabled = !Agent.DCCommandQ.IsOngoing();
    }

    private void ShowInfo()
    {
        // The cached device is used with or without a connection, so the facts stay readable while
        // the computer is away.
        var computer = Agent.CachedLinkedDevice;
        // Refresh can run again on the same page, and without this the rows would pile up.
        InfoBox.Children.Clear();
        AddFact("common/model", computer.DeviceName);
        AddFact("dc_bt/serial_number", DiveLogSerialNumberUtil.SerialNumberToHex(computer.SerialNumber));
        AddFact("dc_bt/firmware", $"v{computer.FirmwareVersion}");
        AddFact("dc_bt/firmware_id", computer.FWID);
        AddFact("common/computer_language", computer.FirmwareLanguage);
        AddFact("dc_bt/connection", ConnectionKinds.Stringify(computer.ConnectionType));
        AddFact("dc_bt/bluetooth_id", computer.DeviceID);
        AddFact("dc_bt/last_connected", Agent.IsConnected ? LocalizeHelper.Get("dc_bt/connected") : UnitFormatter.ToRelativeFriendlyTime(computer.LastSeen));
    }

    /// <summary>
    /// Facts go through here so that each value passes EscapeName, including those the dive
    /// computer reports itself.
    /// </summary>
    private void AddFact(string label, string? value)
        => InfoBox.Children.Add(new LabelValueWidget { Classes = { "row" }, Label = label, Value = DisplayText.EscapeName(value) });

    private async Task ChangeName()
    {
        // Read once before the dialog opens. After the await, the property might give another
        // computer, which would then get the name.
        var agent = Agent;
        if (await DiveComputerDialogues.ShowNameChange(agent.CustomOrDefaultName) is { } name)
            await DiveComputerCustomize.DiveComputerNameChange(name.Trim(), agent, Module.Settings);
    }

    private async Task SetStartupText()
    {
        var agent = Agent;
        // This pattern matches only a result that isn't null, unlike a plain var, so nothing is
        // written when no lines come back.
        if (await StartupTextViewComponent.Show(agent.CustomDiveComputer.StartupText) is var (lineOne, lineTwo))
            await DiveComputerCustomize.WriteStartupText(lineOne, lineTwo, agent, Module.Settings);
    }

    /// <summary>
    /// Sends a picture that the dive computer shows when it is turned on. One of the first generation disconnects then, so the diver
    /// is asked.
    /// </summary>
    private async Task SetStartupImage()
    {
        var agent = Agent;
        if (agent.ConnectedDevice is not { } device) return;
        var isSecondGeneration = device.ConnectionProtocol == ConnectionProtocols.DCCP2;
        // The size depends on the protocol: 600 x 450 for DCCP2, 320 x 240 for the others, both
        // 4:3.
        var picture = await (isSecondGeneration ? Panels.ShowImageCapture(600, 450) : Panels.ShowImageCapture(320, 240));
        // The picture comes first, so a diver who picks none isn't asked about the disconnection.
        // For DCCP2 the question is skipped altogether.
        if (picture is not null && (isSecondGeneration || await DiveComputerDialogues.EnsureDisconnectConfirmation()))
            await DiveComputerCustomize.QueueSendStartupImage(agent, picture);
    }

    private async Task ForgetComputer()
    {
        var agent = Agent;
        // The order matters: a busy computer ends this before the diver is asked to confirm
        // anything.
        if (DiveComputerDialogues.IsDiveComputerBusy(agent) || !await DiveComputerDialogues.ConfirmForget(agent.CustomOrDefaultName)) return;
        // The dive computer may have begun a transfer while the diver was answering.
        if (!DiveComputerDialogues.IsDiveComputerBusy(agent)) await Module.Forget(agent);
    }
}
