/*
 * Carries the bytes of a classic device over the socket that BlueZ has handed over. Read notices
 * the end of the line: on zero bytes or a socket error it disposes of the socket, disconnects the
 * device and returns an empty array. Write only reports a failure with false.
 */
using System.Net.Sockets;

namespace Corvane.Connector;

/// <summary>The serial port of a classic device that BlueZ has connected.</summary>
internal sealed class BlueZSerialLine(BlueZBus bus, BlueZDevice device, BlueZHold hold, Socket socket) : BlueZLink(bus, device, hold), ISerialLine
{
    private readonly byte[] _buffer = new byte[4096];

    public async Task<byte[]> Read()
    {
        try
        {
            // The range copies the bytes out, so the next Read may fill _buffer again. Zero bytes
            // mean that the other side has closed.
            if (await socket.ReceiveAsync(_buffer).ConfigureAwait(false) is > 0 and var count) return _buffer[..count];
        }
        catch (Exception ex) when (ex is SocketException or ObjectDisposedException)
        {
            LogManager.Trace($"The serial line has ended: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }

        socket.Dispose();
        // The device may have closed its port only.
        if (!Ended.IsCompleted) await Disconnect().ConfigureAwait(false);
        return [];
    }

    public async Task<bool> Write(byte[] bytes)
    {
        try
        {
            // One send may take less than it is offered: if 60 of 100 bytes go, the next starts at
            // 60. An empty array is written at once.
            for (var sent = 0; sent < bytes.Length;) sent += await socket.SendAsync(bytes.AsMemory(sent)).ConfigureAwait(false);
            return true;
        }
        catch (Exception ex) when (ex is SocketException or ObjectDisposedException)
        {
            LogManager.Trace($"{bytes.Length} bytes were not written: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    }
}
