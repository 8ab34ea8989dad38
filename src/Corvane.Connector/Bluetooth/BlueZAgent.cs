using System.Collections.Concurrent;
using System.Globalization;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>
/// Answers what BlueZ asks about the devices that this program holds, and is there as long as it holds any. Where it is the only
/// one, BlueZ asks it about all others, too, which want to pair with the machine by themselves. These are refused.
/// </summary>
/// <remarks>
/// BlueZ aborts, and with it all Bluetooth of the machine, when an agent goes that still has a question. So none may be left
/// open, whatever ends a link or this program.
/// </remarks>
internal sealed class BlueZAgent : IPathMethodHandler
{
    private const string AgentPath = "/corvane/agent";

    private readonly BlueZBus _bus;
    private readonly PinQuestions _pins;
    private readonly Turns _turns = new();

    /// <summary>The devices that this program holds, by path.</summary>
    private readonly ConcurrentDictionary<string, Attendance> _devices = new();
    private bool _isRegistered;

    /// <summary>The device about which BlueZ asks. It asks one thing at a time.</summary>
    private string _asked = "";

    public BlueZAgent(BlueZBus bus, PinQuestions pins)
    {
        (_bus, _pins) = (bus, pins);
        bus.Changed += HearPairing;
    }

    public string Path => AgentPath;

    public bool HandlesChildPaths => false;

    /// <summary>From now on the diver is asked what BlueZ wants to know about the device. Without a diver the system's own agent is.</summary>
    public Task Attend(BlueZDevice device)
    {
        if (!_pins.HasListener) return Task.CompletedTask;
        _devices[device.Path] = new(device.Address);
        return _turns.Take(ComeOrGo);
    }

    /// <summary>Refuses what BlueZ asks about the device now, before anything else is said to BlueZ, and whatever it still asks.</summary>
    public void Refuse(BlueZDevice device)
    {
        if (_devices.TryGetValue(device.Path, out var attendance)) attendance.IsOver = true;
        _pins.Settle(device.Address);
    }

    /// <summary>The device is free again.</summary>
    public Task Leave(BlueZDevice device)
    {
        Refuse(device);
        return _devices.TryRemove(device.Path, out _) ? _turns.Take(ComeOrGo) : Task.CompletedTask;
    }

    /// <summary>Whether the diver was asked about the device since this program holds it.</summary>
    public bool HasAsked(BlueZDevice device) => _devices.TryGetValue(device.Path, out var attendance) && attendance.WasAsked;

    public ValueTask HandleMethodAsync(MethodContext context)
    {
        var method = context.Request.MemberAsString;
        if (method is "Cancel" or "Release")
        {
            _pins.Settle(_asked);
            Reply(context);
            return ValueTask.CompletedTask;
        }

        var reader = context.Request.GetBodyReader();
        if (!_devices.TryGetValue(reader.ReadObjectPathAsString(), out var device) || device.IsOver)
        {
            Reject(context);
            return ValueTask.CompletedTask;
        }

        switch (method)
        {
            case "RequestPinCode" or "RequestPasskey":
                Ask(context, device, PinCommand.ProvidePin, shown: null);
                break;
            case "RequestConfirmation":
                Ask(context, device, PinCommand.ConfirmPinMatch, ReadPasskey(ref reader));
                break;
            case "DisplayPinCode" or "DisplayPasskey":
                Show(device, method == "DisplayPinCode" ? reader.ReadString() : ReadPasskey(ref reader));
                Reply(context);
                break;
            // A device without a PIN, which this program connects because the diver wants it.
            case "RequestAuthorization":
                Reply(context);
                break;
            default:
                Reject(context);
                break;
        }

        return ValueTask.CompletedTask;
    }

    private static string ReadPasskey(ref Reader reader) => reader.ReadUInt32().ToString("D6", CultureInfo.InvariantCulture);

    private static void Answer(MethodContext context, string? shown, string? pin)
    {
        using var end = context;
        switch (context.Request.MemberAsString)
        {
            case "RequestConfirmation" when pin == shown:
                Reply(context);
                break;
            case "RequestPinCode" when pin is not null:
                Reply(context, "s", (ref MessageWriter writer) => writer.WriteString(pin));
                break;
            case "RequestPasskey" when uint.TryParse(pin, NumberStyles.Integer, CultureInfo.InvariantCulture, out var passkey):
                Reply(context, "u", (ref MessageWriter writer) => writer.WriteUInt32(passkey));
                break;
            default:
                Reject(context);
                break;
        }
    }

    private static void Reject(MethodContext context) => context.ReplyError("org.bluez.Error.Rejected", "The diver doesn't want it.");

    private static void Reply(MethodContext context, string? signature = null, BlueZBus.WriteArguments? answer = null)
    {
        var writer = context.CreateReplyWriter(signature);
        try
        {
            answer?.Invoke(ref writer);
            context.Reply(writer.CreateMessage());
        }
        finally
        {
            writer.Dispose();
        }
    }

    private void Ask(MethodContext context, Attendance device, string kind, string? shown)
    {
        context.DisposesAsynchronously = true;
        Ask(device, kind, shown, pin => Answer(context, shown, pin));
    }

    /// <summary>Shows a number that the diver types on the device. BlueZ tells it again with each key.</summary>
    private void Show(Attendance device, string number)
    {
        if (_pins.IsOpen(device.Address)) return;
        Ask(device, PinCommand.TypeOnDiveComputer, number, _ => { });
    }

    private void Ask(Attendance device, string kind, string? shown, Action<string?> answer)
    {
        (_asked, device.WasAsked) = (device.Address, true);
        _pins.Ask(new() { DeviceID = device.Address, PairingKind = kind, Pin = shown }, answer);
        // It may have been let go of just now.
        if (device.IsOver) _pins.Settle(device.Address);
    }

    private void HearPairing(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news)
    {
        if (news.ContainsKey("Paired") && changed.Is("Paired") && _devices.TryGetValue(changed.Path, out var device)) _pins.Settle(device.Address);
    }

    private async Task ComeOrGo()
    {
        if (_isRegistered != _devices.IsEmpty) return;
        _isRegistered = !_isRegistered;
        try
        {
            var (method, signature) = _isRegistered ? ("RegisterAgent", "os") : ("UnregisterAgent", "o");
            await _bus.Call("/org/bluez", "org.bluez.AgentManager1", method, signature, (ref MessageWriter writer) =>
            {
                writer.WriteObjectPath(AgentPath);
                if (_isRegistered) writer.WriteString("KeyboardDisplay");
            }).ConfigureAwait(false);
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"BlueZ {(_isRegistered ? "asks the system's own agent for PINs" : "has forgotten the agent already")}: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>A device that this program holds.</summary>
    private sealed class Attendance(string address)
    {
        public string Address => address;

        public bool WasAsked { get; set; }

        /// <summary>It is being let go of: nobody wants to pair it any more.</summary>
        public volatile bool IsOver;
    }
}
