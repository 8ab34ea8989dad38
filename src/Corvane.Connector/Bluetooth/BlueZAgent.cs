using System.Collections.Concurrent;
using System.Globalization;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>
/// Answers what BlueZ asks about the devices that this program connects or pairs, and is there only meanwhile. Where it is
/// the only one, BlueZ asks it about all others, too, which want to pair with the machine by themselves. These are refused.
/// </summary>
internal sealed class BlueZAgent(BlueZBus bus, PinQuestions pins) : IPathMethodHandler
{
    private const string AgentPath = "/corvane/agent";

    private readonly Turns _turns = new();

    /// <summary>Paths of the devices that are being connected or paired, and whether the diver was asked about them.</summary>
    private readonly ConcurrentDictionary<string, bool> _devices = new();
    private bool _isRegistered;
    private TaskCompletionSource<string?> _cancelled = new();

    public string Path => AgentPath;

    public bool HandlesChildPaths => false;

    /// <summary>Answers for the device until the work is done. Without anybody to ask, the system's own agent does.</summary>
    public async Task<T> Attend<T>(string device, Func<Task<T>> work)
    {
        if (!pins.HasListener) return await work().ConfigureAwait(false);
        _devices[device] = false;
        await _turns.Take(ComeOrGo).ConfigureAwait(false);
        try
        {
            return await work().ConfigureAwait(false);
        }
        finally
        {
            _devices.TryRemove(device, out _);
            await _turns.Take(ComeOrGo).ConfigureAwait(false);
        }
    }

    /// <summary>Whether BlueZ has asked about the device in the present work.</summary>
    public bool HasAsked(string device) => _devices.GetValueOrDefault(device);

    public ValueTask HandleMethodAsync(MethodContext context)
    {
        var method = context.Request.MemberAsString;
        if (method is "Cancel" or "Release")
        {
            _cancelled.TrySetResult(null);
            Reply(context);
            return ValueTask.CompletedTask;
        }

        var reader = context.Request.GetBodyReader();
        var device = reader.ReadObjectPathAsString();
        if (!_devices.TryGetValue(device, out var wasAsked))
        {
            Reject(context);
        }
        else if (method is "RequestPinCode" or "RequestPasskey" or "RequestConfirmation")
        {
            context.DisposesAsynchronously = true;
            _ = Answer(context, method, device, method == "RequestConfirmation" ? ReadPasskey(ref reader) : null);
        }
        else if (method is "DisplayPinCode" or "DisplayPasskey")
        {
            // A number that the diver types into the device is shown like one to compare: nobody waits for an answer. It comes again with each key.
            if (!wasAsked) _ = Ask(device, method == "DisplayPinCode" ? reader.ReadString() : ReadPasskey(ref reader));
            Reply(context);
        }
        else
        {
            Reject(context);
        }

        return ValueTask.CompletedTask;
    }

    private static string ReadPasskey(ref Reader reader) => reader.ReadUInt32().ToString("D6", CultureInfo.InvariantCulture);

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

    private async Task ComeOrGo()
    {
        if (_isRegistered != _devices.IsEmpty) return;
        _isRegistered = !_isRegistered;
        try
        {
            var (method, signature) = _isRegistered ? ("RegisterAgent", "os") : ("UnregisterAgent", "o");
            await bus.Call("/org/bluez", "org.bluez.AgentManager1", method, signature, (ref MessageWriter writer) =>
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

    private Task<string?> Ask(string device, string? shown)
    {
        _devices.TryUpdate(device, true, false);
        return pins.Ask(bus.Find(device, BlueZObject.Device)!.GetText("Address")!, shown);
    }

    private async Task Answer(MethodContext context, string method, string device, string? shown)
    {
        using var end = context;
        _cancelled = new(TaskCreationOptions.RunContinuationsAsynchronously);
        var pin = await (await Task.WhenAny(Ask(device, shown), _cancelled.Task).ConfigureAwait(false)).ConfigureAwait(false);
        if (method == "RequestConfirmation" && pin == shown) Reply(context);
        else if (method == "RequestPinCode" && pin is not null) Reply(context, "s", (ref MessageWriter writer) => writer.WriteString(pin));
        else if (method == "RequestPasskey" && uint.TryParse(pin, NumberStyles.Integer, CultureInfo.InvariantCulture, out var passkey))
            Reply(context, "u", (ref MessageWriter writer) => writer.WriteUInt32(passkey));
        else Reject(context);
    }
}
