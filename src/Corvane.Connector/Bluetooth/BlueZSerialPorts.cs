/*
 * Registers a serial port profile with BlueZ and brings the sockets that BlueZ opens for it to the
 * callers that wait in Open. Open puts a TaskCompletionSource into _expected under the device's
 * path and asks BlueZ to connect; HandleMethodAsync then receives NewConnection and completes that
 * source with the socket. The source has to be there before the call, since the socket may come
 * before the call is answered. The bus is disposed of together with this object.
 */
using System.Collections.Concurrent;
using System.Net.Sockets;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>Takes the serial lines that BlueZ opens for this program.</summary>
internal sealed class BlueZSerialPorts : IPathMethodHandler, IDisposable
{
    private const string ProfilePath = "/corvane/serial";

    /// <summary>The lines that are being opened, by the device's path.</summary>
    private readonly ConcurrentDictionary<string, TaskCompletionSource<Socket>> _expected = new();

    private readonly BlueZBus _bus;

    /// <param name="bus">A silent one: a line that comes in one breath with another message is lost.</param>
    public BlueZSerialPorts(BlueZBus bus)
    {
        _bus = bus;
        bus.Serve(this);
    }

    public string Path => ProfilePath;

    public bool HandlesChildPaths => false;

    /// <summary>Fails with BlueZ's refusal.</summary>
    /// <param name="device">The device's path.</param>
    public async Task<Socket> Open(string device, CancellationToken cancellation)
    {
        await Register().ConfigureAwait(false);
        var line = _expected[device] = new(TaskCreationOptions.RunContinuationsAsynchronously);
        try
        {
            // Cancelling ends the waiting only, not what BlueZ is doing, which is why a late
            // socket is dealt with below.
            await _bus.Call(device, BlueZObject.Device, "ConnectProfile", "s", (ref MessageWriter writer) => writer.WriteString(BluetoothService.SerialPort))
                .WaitAsync(cancellation).ConfigureAwait(false);
            return await line.Task.WaitAsync(cancellation).ConfigureAwait(false);
        }
        catch
        {
            // It may still come.
            _ = line.Task.ContinueWith(late => late.Result.Dispose(), TaskScheduler.Default);
            throw;
        }
        finally
        {
            // Removes the entry only if it still holds this call's source, so another Open for the
            // same device keeps its own.
            _expected.TryRemove(new(device, line));
        }
    }

    public ValueTask HandleMethodAsync(MethodContext context)
    {
        // Other methods of the profile have no effect here and get an empty reply.
        if (context.Request.MemberAsString == "NewConnection")
        {
            var reader = context.Request.GetBodyReader();
            var device = reader.ReadObjectPathAsString();
            // The socket takes over the handle, so disposing of the socket closes it.
            var socket = new Socket(reader.ReadHandle<SafeSocketHandle>()!);
            // Refused when no Open waits for this device, and also when its source already has a
            // socket: a second line for one device is not kept.
            if (!_expected.TryGetValue(device, out var line) || !line.TrySetResult(socket))
            {
                socket.Dispose();
                context.ReplyError("org.bluez.Error.Rejected", "Nobody waits for it.");
                return ValueTask.CompletedTask;
            }
        }

        using var reply = context.CreateReplyWriter(null);
        context.Reply(reply.CreateMessage());
        return ValueTask.CompletedTask;
    }

    public void Dispose() => _bus.Dispose();

    private async Task Register()
    {
        try
        {
            // Asked before each line, so a BlueZ that no longer knows the profile learns it again.
            // Only the refusal for a profile it already has is ignored; other errors make Open
            // fail.
            await _bus.Call("/org/bluez", "org.bluez.ProfileManager1", "RegisterProfile", "osa{sv}", (ref MessageWriter writer) =>
            {
                writer.WriteObjectPath(ProfilePath);
                writer.WriteString(BluetoothService.SerialPort);
                writer.WriteDictionary([new KeyValuePair<string, VariantValue>("Role", "client")]);
            }).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName == "org.bluez.Error.AlreadyExists")
        {
            // BlueZ knows it since an earlier line.
        }
    }
}
