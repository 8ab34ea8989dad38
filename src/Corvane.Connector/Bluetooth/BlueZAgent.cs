using System.Globalization;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>Answers what BlueZ asks while it pairs a device for this program.</summary>
/// <param name="ask">Asks the diver about the device at the path. A number that is given is to be compared with the device's own.</param>
internal sealed class BlueZAgent(Func<string, string?, Task<string?>> ask) : IPathMethodHandler
{
    private const string AgentPath = "/corvane/agent";

    private TaskCompletionSource<string?> _cancelled = new();

    public string Path => AgentPath;

    public bool HandlesChildPaths => false;

    /// <summary>From now on BlueZ asks the agent that the bus serves.</summary>
    public static async Task Register(BlueZBus bus)
    {
        try
        {
            await bus.Call("/org/bluez", "org.bluez.AgentManager1", "RegisterAgent", "os", (ref MessageWriter writer) =>
            {
                writer.WriteObjectPath(AgentPath);
                writer.WriteString("KeyboardDisplay");
            }).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName == "org.bluez.Error.AlreadyExists")
        {
            // Only the adapter was off in between.
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"The system's own agent asks for PINs: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public ValueTask HandleMethodAsync(MethodContext context)
    {
        var method = context.Request.MemberAsString;
        var reader = context.Request.GetBodyReader();
        if (method is "RequestPinCode" or "RequestPasskey" or "RequestConfirmation")
        {
            context.DisposesAsynchronously = true;
            _ = Answer(context, method, reader.ReadObjectPathAsString(), method == "RequestConfirmation" ? ReadPasskey(ref reader) : null);
            return ValueTask.CompletedTask;
        }

        // A number that the diver types into the device is shown like one to compare: nobody waits for an answer.
        if (method is "DisplayPinCode") _ = ask(reader.ReadObjectPathAsString(), reader.ReadString());
        else if (method is "DisplayPasskey") _ = ask(reader.ReadObjectPathAsString(), ReadPasskey(ref reader));
        else if (method is "Cancel") _cancelled.TrySetResult(null);
        Reply(context, null, (ref MessageWriter _) => { });
        return ValueTask.CompletedTask;
    }

    private static string ReadPasskey(ref Reader reader) => reader.ReadUInt32().ToString("D6", CultureInfo.InvariantCulture);

    private static void Reply(MethodContext context, string? signature, BlueZBus.WriteArguments answer)
    {
        var writer = context.CreateReplyWriter(signature);
        try
        {
            answer(ref writer);
            context.Reply(writer.CreateMessage());
        }
        finally
        {
            writer.Dispose();
        }
    }

    private async Task Answer(MethodContext context, string method, string device, string? shown)
    {
        using var end = context;
        _cancelled = new(TaskCreationOptions.RunContinuationsAsynchronously);
        var pin = await (await Task.WhenAny(ask(device, shown), _cancelled.Task).ConfigureAwait(false)).ConfigureAwait(false);
        if (method == "RequestConfirmation" && pin == shown) Reply(context, null, (ref MessageWriter _) => { });
        else if (method == "RequestPinCode" && pin is not null) Reply(context, "s", (ref MessageWriter writer) => writer.WriteString(pin));
        else if (method == "RequestPasskey" && uint.TryParse(pin, NumberStyles.Integer, CultureInfo.InvariantCulture, out var passkey)) Reply(context, "u", (ref MessageWriter writer) => writer.WriteUInt32(passkey));
        else context.ReplyError("org.bluez.Error.Rejected", "The diver doesn't confirm it.");
    }
}
