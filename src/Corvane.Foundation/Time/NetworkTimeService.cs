using System.Buffers.Binary;
using System.Globalization;
using System.Net;
using System.Net.Sockets;

namespace Corvane.Foundation;

/// <summary>Asks a time server, over SNTP.</summary>
public static class NetworkTimeService
{
    private const int UDP_PORT = 123;
    private const int MessageLength = 48;

    /// <summary>Where the answer says when the server sent it: seconds, and a fraction of 2³².</summary>
    private const int SERVER_REPLY_TIME = 40;

    private const byte FromServer = 4;

    /// <summary>UTC.</summary>
    /// <param name="server">A host, with a port where it is not the usual one.</param>
    /// <param name="longestWait">For the look-up of its name and the answer together.</param>
    /// <exception cref="TimeoutException">It takes too long.</exception>
    /// <exception cref="SocketException">There is no such server, or no network.</exception>
    /// <exception cref="FormatException">What answers is no time server, or one that does not know the time.</exception>
    public static async Task<DateTime> GetNetworkTime(string server, TimeSpan longestWait, CancellationToken cancellation = default)
    {
        using var late = new CancellationTokenSource(longestWait, MachinePorts.Clock);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(late.Token, cancellation);
        try
        {
            var host = server.Split(':');
            var port = host.Length > 1 ? int.Parse(host[1], CultureInfo.InvariantCulture) : UDP_PORT;
            var addresses = await Dns.GetHostAddressesAsync(host[0], end.Token).WaitAsync(end.Token).ConfigureAwait(false);
            using var socket = new Socket(addresses[0].AddressFamily, SocketType.Dgram, ProtocolType.Udp);
            // A connected socket takes answers of this server only.
            await socket.ConnectAsync(new IPEndPoint(addresses[0], port), end.Token).ConfigureAwait(false);
            var message = new byte[MessageLength];
            // Version 3, from a client.
            message[0] = 0x1B;
            await socket.SendAsync(message, end.Token).ConfigureAwait(false);
            var length = await socket.ReceiveAsync(message, end.Token).ConfigureAwait(false);
            return ReadTime(message.AsSpan(0, length));
        }
        catch (OperationCanceledException ex) when (!cancellation.IsCancellationRequested)
        {
            throw new TimeoutException($"{server} did not answer in time.", ex);
        }
    }

    private static DateTime ReadTime(ReadOnlySpan<byte> answer)
    {
        if (answer.Length < MessageLength || (answer[0] & 7) != FromServer || answer[1] is 0 or > 15) throw new FormatException("This is not the answer of a time server that knows the time.");
        ulong seconds = BinaryPrimitives.ReadUInt32BigEndian(answer[SERVER_REPLY_TIME..]);
        ulong fraction = BinaryPrimitives.ReadUInt32BigEndian(answer[(SERVER_REPLY_TIME + 4)..]);
        if (seconds == 0 && fraction == 0) throw new FormatException("The time server's answer has no time.");
        // In February 2036 the seconds begin anew.
        if (seconds < 1UL << 31) seconds += 1UL << 32;
        return new DateTime(1900, 1, 1, 0, 0, 0, DateTimeKind.Utc).AddMilliseconds((seconds * 1000) + ((fraction * 1000) >> 32));
    }
}
