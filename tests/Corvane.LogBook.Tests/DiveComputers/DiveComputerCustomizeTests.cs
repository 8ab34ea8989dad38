/*
 * Checks the changes a diver can make to a dive computer: those sent to it, such as start-up text,
 * picture and air integration, and those kept in the settings, such as its name and automatic
 * switches. A simulated computer records what it is told, and the settings are read back by serial
 * number. The sent changes go through the agent's command queue, so their tasks end only while the
 * loop is pumped.
 */
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;
using SkiaSharp;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveComputerCustomizeTests : IDisposable
{
    private const uint Varrow2 = 0x1C8E5D04;

    private readonly SimulatedConnections _connections = new();
    private readonly DCDeviceAgent _agent;

    public DiveComputerCustomizeTests() => _agent = _connections.Connect(Varrow2);

    private CustomDiveComputerService Settings => _connections.Diver.Module.Settings;

    public void Dispose() => _connections.Dispose();

    [Fact]
    public void What_the_diver_asks_for_is_said_in_that_order_and_the_picture_last()
    {
        Assert.True(DiveComputerCustomize.IsStartupImageAvailable(_agent) && DiveComputerCustomize.IsStartupTextAvailable(_agent) && DiveComputerCustomize.IsSendEnableAIAvailable(_agent));
        // Connecting may already have left lines in the record, so only those after this point are
        // compared.
        var before = _connections.Received(Varrow2).Length;
        var other = new TaskCompletionSource();
        // Keeps the queue occupied until the changes below have been asked for. Their order is
        // then settled among waiting commands, not by which one happened to start first.
        _ = _agent.DCCommandQ.AddToQueue("OTHER", () => other.Task);
        Task[] changes =
        [
            DiveComputerCustomize.QueueSendStartupImage(_agent, Picture(320, 240)),
            DiveComputerCustomize.WriteStartupText("Ines", "+47 123", _agent, Settings),
            DiveComputerCustomize.DisableAi(_agent),
            DiveComputerCustomize.SetEnableAiAvailable(_agent),
            DiveComputerCustomize.RevertStartupImage(_agent),
        ];
        other.SetResult();
        Wait(Task.WhenAll(changes));

        // The picture was asked for first but is said last, and the others keep their order. Its
        // size is 320 × 240 × 2 = 153600 bytes plus 20. Lines that begin with 9 lose their first
        // two words before the comparison.
        Assert.Equal(
            ["start-up text: Ines / +47 123", "air integration: off", "air integration: on", "own start-up picture again", "picture, 153620 bytes"],
            _connections.Received(Varrow2)[before..].Select(line => line.StartsWith('9') ? line.Split(' ', 3)[2] : line));
        Assert.Equal("Ines\n+47 123", Settings.GetBySerialNumber(Varrow2)!.StartupText);
    }

    [Fact]
    public void A_file_that_is_no_picture_is_not_sent()
    {
        // Three bytes that cannot be decoded give a failed result instead of an exception, and the
        // connection survives.
        Assert.False(_connections.Diver.Loop.PumpUntil(DiveComputerCustomize.QueueSendStartupImage(_agent, [1, 2, 3]))!.Success);
        Assert.True(_agent.IsConnected);
    }

    [Fact]
    public void What_is_chosen_for_a_dive_computer_is_kept_whether_it_is_connected_or_not()
    {
        Wait(_connections.Diver.Module.Connections.Disconnect(_agent));
        // Start-up text needs a connected computer; a missing agent counts as not available too.
        Assert.False(DiveComputerCustomize.IsStartupTextAvailable(_agent) || DiveComputerCustomize.IsStartupTextAvailable(null));

        Wait(DiveComputerCustomize.DiveComputerNameChange("My old one", _agent, Settings));
        Wait(DiveComputerCustomize.AutoConnectStatusChange(0, _agent, Settings));
        Wait(DiveComputerCustomize.AutoDownloadStatusChange(1, _agent, Settings));

        Assert.Equal("My old one", _agent.CustomOrDefaultName);
        var kept = Settings.GetBySerialNumber(Varrow2)!;
        // The switches are stored as numbers, 0 for off and 1 for on, and are saved without a
        // link.
        Assert.Equal(("My old one", 0, 1), (kept.CustomerComputerName, kept.AutoConnect, kept.AutoDownload));
    }

    private static byte[] Picture(int width, int height)
    {
        using var picture = new SKBitmap(width, height);
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    private void Wait(Task task) => _connections.Diver.Loop.PumpUntil(task);
}
