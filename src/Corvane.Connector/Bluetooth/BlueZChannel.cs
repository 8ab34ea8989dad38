/*
 * Carries data between this program and a device over two characteristics, whose paths are fixed
 * at construction. Incoming data arrives as changes of the notifying one's Value, and outgoing
 * chunks are WriteValue calls on the other. From the constructor until End the channel listens to
 * the bus. A lost link, a removed device and a call to Disconnect all lead to End, which reports
 * the disconnection once.
 */
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>Two characteristics of a connected device: one notifies, one is written to.</summary>
internal sealed class BlueZChannel : IDataLinkChannel
{
    /// <summary>What every link can carry.</summary>
    private const ushort SmallestMtu = 23;

    /// <summary>No value is longer than 512 bytes, whatever the link can carry.</summary>
    private const ushort LargestMtu = 515;

    private const int WriteFailed = 13;

    private readonly BlueZBus _bus;
    private readonly BlueZDevice _device;
    private readonly string _notifies;
    private readonly string _takes;
    private readonly VariantValue _writeType;
    /// <summary>
    /// 0 until End has run, then 1. Disconnect and the thread that reads the bus can both get
    /// there, hence the interlocked exchange.
    /// </summary>
    private int _hasEnded;

    public BlueZChannel(BlueZBus bus, BlueZDevice device, BlueZObject notifies, BlueZObject takes)
    {
        (_bus, _device, _notifies, _takes) = (bus, device, notifies.Path, takes.Path);
        // Where both ways of writing are offered, the acknowledged one is taken. With
        // "write-without-response" alone it is "command".
        _writeType = takes.GetTexts("Flags").Contains("write") ? "request" : "command";
        bus.Changed += Hear;
        bus.Removed += HearRemoval;
    }

    public event EventHandler<byte[]>? DataReceived;
    public event EventHandler<string>? DeviceDisconnected;

    /// <summary>
    /// Looked up at each call, as BlueZ may tell the MTU late. An MTU of 247 gives 247, 517 gives
    /// 515, and none gives 23.
    /// </summary>
    public int MaxBlockSize => Math.Min(LargestMtu, _bus.Find(_takes, BlueZObject.Characteristic)?.Get("MTU", VariantValueType.UInt16)?.GetUInt16() ?? SmallestMtu);

    /// <summary>False when the device wants to be paired first.</summary>
    public async Task<bool> Subscribe(CancellationToken cancellation)
    {
        try
        {
            // Cancelling ends only the wait; the call itself has been sent.
            await _bus.Call(_notifies, BlueZObject.Characteristic, "StartNotify").WaitAsync(cancellation).ConfigureAwait(false);
            return true;
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName == "org.bluez.Error.InProgress")
        {
            // BlueZ has kept the subscription of an earlier connection, and renewed it by itself.
            return true;
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName is "org.bluez.Error.NotPermitted" or "org.bluez.Error.NotAuthorized")
        {
            return false;
        }
    }

    /// <summary>Ends when the device has taken the chunk.</summary>
    public async Task<DataLinkSendResult> WriteAsync(byte[] chunk)
    {
        try
        {
            await _bus.Call(_takes, BlueZObject.Characteristic, "WriteValue", "aya{sv}", (ref MessageWriter writer) =>
            {
                // The order must match the signature: the bytes first, then the options.
                writer.WriteArray(chunk);
                writer.WriteDictionary([new("type", _writeType)]);
            }).ConfigureAwait(false);
            return new() { Success = true };
        }
        catch (DBusExceptionBase ex)
        {
            // A D-Bus failure becomes a result instead of an exception.
            LogManager.Trace($"A chunk of {chunk.Length} bytes was not written: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return new() { ErrorCode = WriteFailed, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_interrupted") };
        }
    }

    public async Task Disconnect()
    {
        // D-Bus failures are swallowed in there, so End is reached even when the device or BlueZ
        // has gone.
        await _device.Disconnect().ConfigureAwait(false);
        End();
    }

    private void Hear(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news)
    {
        // Only the news counts: the object keeps its last Value, and reading that would deliver
        // old data again whenever another property changes.
        if (changed.Path == _notifies && news.TryGetValue("Value", out var value)) DataReceived.Raise(this, value.GetArray<byte>());
        else if (changed.Path == _device.Path && !_device.IsConnected) End();
    }

    private void HearRemoval(BlueZObject removed)
    {
        // This is also how the end of BlueZ or of the bus gets here, since both remove all
        // objects.
        if (removed.Path == _device.Path) End();
    }

    private void End()
    {
        if (Interlocked.Exchange(ref _hasEnded, 1) == 1) return;
        // Listening stops before the event is raised, so nothing more is heard from the bus while
        // its handlers run.
        _bus.Changed -= Hear;
        _bus.Removed -= HearRemoval;
        DeviceDisconnected.Raise(this, _device.Address);
    }
}
