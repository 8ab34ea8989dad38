/*
 * Checks what the diver reads and is asked around dive computers: error texts, help with
 * connecting, the choice of dives, quitting during a transfer and the Bluetooth restart.
 * ScriptedPorts stands in for the screen: a test queues answers or ticks beforehand and afterwards
 * reads the alerts and opened addresses it collected. The Bluetooth restart also needs a pumped
 * loop for its clock and an adapter that notes what was done to it.
 */
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveComputerDialoguesTests : IDisposable
{
    private readonly ScriptedPorts _diver = new();

    public void Dispose() => _diver.Dispose();

    /// <summary>
    /// A text belonging to the code goes before the message, as with 0, 51 and 148. Without one, a
    /// readable message is used, as with 135. A message that is only a name in capitals, as with
    /// 12345, says nothing to a diver and gives way to the general text, which is worded
    /// differently while connecting.
    /// </summary>
    [Theory]
    [InlineData(0, "a message", "Done", "Done")]
    [InlineData(1, "a message", "The dive computer could not do", "Could not connect")]
    [InlineData(5, "a message", "The dive computer could not do", "Could not connect to the dive computer.")]
    [InlineData(51, "a message", "The dive computer could not do what was asked.\n\nThe transfer", "The dive computer could not do what was asked.\n\nThe transfer")]
    [InlineData(135, "a message", "a message", "a message")]
    [InlineData(148, null, "The battery of the dive computer is low.", "The battery of the dive computer is low.")]
    [InlineData(12345, "NEGATIVE_RESPONSE", "The dive computer could not do", "Could not connect to the dive computer.")]
    public void A_code_has_its_text_or_else_that_of_the_message(int code, string? message, string text, string whileConnecting)
    {
        Assert.StartsWith(text, LanguageBTErrorMessageFriendly.GetShortErrorMessage(code, message));
        Assert.StartsWith(whileConnecting, LanguageBTErrorMessageFriendly.GetShortErrorMessage(code, message, isConnecting: true));
    }

    /// <summary>
    /// The advice depends on the current mode. SEND_ERROR points to the mode setting when it is 0,
    /// while CONNECT_ERROR_NO_SERVICE points back to "Standard" when it is 1. In the opposite modes
    /// neither sends the diver there.
    /// </summary>
    [Theory]
    [InlineData(LinkStatusCode.SEND_ERROR, 0, "Bluetooth mode")]
    [InlineData(LinkStatusCode.SEND_ERROR, 1, "Connect it again")]
    [InlineData(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, 0, "a message")]
    [InlineData(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, 1, "\"Bluetooth mode\" to \"Standard\"")]
    public void Whoever_needs_the_other_windows_for_dive_computers_is_sent_there(int code, int mode, string advice)
    {
        using var settings = new FreshSettings();
        Settings.BluetoothUiMode = mode;
        Assert.Contains(advice, LanguageBTErrorMessageFriendly.GetErrorMessage(code, "a message"), StringComparison.Ordinal);
    }

    /// <summary>
    /// The code always stands in front in these cases. A readable message replaces the general
    /// sentence, while a name in capitals is added below it. Code 1 keeps the general sentence and
    /// adds its message, and code 49 adds its own name below the message.
    /// </summary>
    [Theory]
    [InlineData(7, null, "[7] The dive computer could not do what was asked.")]
    [InlineData(7, "The link said no.", "[7] The link said no.")]
    [InlineData(7, "LINK_SAID_NO", "[7] The dive computer could not do what was asked.\n\nLINK_SAID_NO")]
    [InlineData(49, "<color=red>Lorrin", "[49] <color=red>Lorrin\n\nDEVICE_REQUEST_OUT_OF_RANGE")]
    [InlineData(1, "RDBI not supported", "[1] The dive computer could not do what was asked.\n\nRDBI not supported")]
    public async Task An_error_shows_its_code_and_the_message_when_that_says_more(int code, string? message, string text)
    {
        await DiveComputerDialogues.ShowErrorDialogue(code, message);
        // The comparison is made on the text without markup. The "<color=red>" that came with a
        // message must still be there, so it has to be shown as plain characters and not take
        // effect.
        Assert.Equal(text, DisplayText.Plain(Assert.Single(_diver.Alerts).Text));
    }

    [Fact]
    public async Task Whoever_cannot_connect_finds_help_and_the_address_of_support()
    {
        // Dismissing the first alert is what leads to the second one, with the help.
        _diver.Answers.Enqueue(AlertAnswer.Dismissed);
        await DiveComputerDialogues.ShowTurnOnBluetooth();
        Assert.Equal("common/troubleshooting", _diver.Alerts[1].Title);
        // The value of a link is an action; calling it opens the address, which the ports note
        // down. The question in it must be escaped, with %20 for each blank.
        Assert.Single(_diver.Alerts[1].Links!).Value();
        Assert.Contains("Which%20dive%20computer", Assert.Single(_diver.Addresses));
    }

    [Fact]
    public async Task The_diver_ticks_dives_to_download_or_hears_that_there_are_none()
    {
        // An empty list is answered with an alert, and the result is an empty list, not null.
        Assert.Empty(await DiveManifestDownloadUtil.DisplayManifest([]));
        Assert.Equal("dc_bt/display_manifest_no_new_dives", Assert.Single(_diver.Alerts).Text);
        ManifestRecordDto[] dives = [.. new uint[] { 3, 2, 1 }.Select(number => new ManifestRecordDto(new ManifestRecord { DiveNumber = number }, $"Dive {number}", "", false))];
        Assert.Empty(await DiveManifestDownloadUtil.DisplayManifest(dives));
        // Ticks are positions in the list, not dive numbers. Positions 0 and 2 of the dives 3, 2,
        // 1 give the numbers 3 and 1.
        _diver.Ticked = [0, 2];
        Assert.Equal([3u, 1u], (await DiveManifestDownloadUtil.DisplayManifest(dives)).Select(record => record.DiveNumber));
    }

    /// <summary>Nobody can be asked when the machine is turned off.</summary>
    [Theory]
    [InlineData(AlertAnswer.Affirmed, false, true)]
    [InlineData(AlertAnswer.Dismissed, false, false)]
    [InlineData(AlertAnswer.Closed, true, true)]
    public async Task Quitting_in_the_middle_of_a_transfer_is_up_to_the_diver(AlertAnswer answer, bool isUnanswered, bool quits)
    {
        // With a token that is already cancelled the program quits although the answer is merely
        // Closed. Otherwise only Affirmed lets it quit, and Dismissed keeps it running.
        _diver.Answers.Enqueue(answer);
        Assert.Equal(quits, await DiveComputerDialogues.ConfirmQuit(new CancellationToken(isUnanswered)));
    }

    [Fact]
    public void Bluetooth_is_turned_off_for_a_while_and_on_again()
    {
        using var loop = new PumpedMainLoop();
        // The implementation is shared by the whole process, so the former one is kept and put
        // back at the end; later tests would otherwise reach this adapter.
        var former = BluetoothHardwareState.BluetoothAdministrator;
        var adapter = new Adapter();
        BluetoothHardwareState.SetImplementation(adapter);
        _diver.Answers.Enqueue(AlertAnswer.Affirmed);
        var restart = DiveComputerDialogues.ShowAndroidBluetoothResetDialogue();
        // After 9 seconds Bluetooth is still off and after 11 it is on again, so the pause ends
        // between the two. The closing alert comes only after it has been turned on.
        loop.Advance(TimeSpan.FromSeconds(9));
        Assert.Equal("off", adapter.Done);
        loop.Advance(TimeSpan.FromSeconds(2));
        Assert.Equal(("off on", "dc_bt/bluetooth_has_been_restarted"), (adapter.Done, _diver.Alerts[^1].Text));
        Assert.True(restart.IsCompletedSuccessfully);
        BluetoothHardwareState.SetImplementation(former);
    }

    /// <summary>
    /// Writes down the calls in their order: off and then on reads "off on". It claims to be
    /// enabled even after Disable, so the restart cannot depend on seeing the state change.
    /// </summary>
    private sealed class Adapter : IBluetoothHardwareStateImplementation
    {
        public string Done { get; private set; } = "";

        public void Enable() => Done += " on";

        public void Disable() => Done += "off";

        public void Reset()
        {
        }

        public bool IsBluetoothEnabled() => true;

        public void SetLogLevel(int level)
        {
        }
    }
}
