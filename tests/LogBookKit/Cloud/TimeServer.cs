using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;

namespace Corvane.TestKit;

/// <summary>Tells the time of a <see cref="LocalCloud"/> to whoever asks.</summary>
public sealed class TimeServer : IDisposable
{
    private static readonly DateTime FirstSecond = new(1900, 1, 1, 0, 0, 0, DateTimeKind.Utc);
    private readonly UdpClient _socket = new(new IPEndPoint(IPAddress.Loopback, 0));

    public TimeServer(LocalCloud cloud) => _ = Serve(cloud);

    public string Address => $"{_socket.Client.LocalEndPoint}";

    public bool IsSilent { get; set; }

    /// <summary>What a test has it answer instead, from the answer that would be right.</summary>
    public Func<byte[], byte[]> Change { get; set; } = answer => answer;

    public void Dispose() => _socket.Dispose();

    private async Task Serve(LocalCloud cloud)
    {
        try
        {
            while (true)
            {
                var question = await _socket.ReceiveAsync();
                if (IsSilent) continue;
                await _socket.SendAsync(Change(Answer(cloud.UtcNow)), question.RemoteEndPoint);
            }
        }
        catch (Exception ex) when (ex is ObjectDisposedException or SocketException)
        {
            // It was turned off.
        }
    }

    private static byte[] Answer(DateTime now)
    {
        const int Transmitted = 40;
        var answer = new byte[48];
        // Version 3, from a server that has its time from another one.
        (answer[0], answer[1]) = (0x1C, 2);
        var (seconds, rest) = Math.DivRem((now - FirstSecond).Ticks, TimeSpan.TicksPerSecond);
        BinaryPrimitives.WriteUInt32BigEndian(answer.AsSpan(Transmitted), unchecked((uint)seconds));
        BinaryPrimitives.WriteUInt32BigEndian(answer.AsSpan(Transmitted + 4), (uint)((rest << 32) / TimeSpan.TicksPerSecond));
        return answer;
    }
}
