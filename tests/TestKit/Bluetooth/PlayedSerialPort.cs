using System.Net.Sockets;
using Corvane.Connector;

namespace Corvane.TestKit;

/// <summary>The two ends of a serial line as BlueZ has it: one is for whoever asked for it, behind the other is the simulated dive computer.</summary>
internal sealed class PlayedSerialPort : IDisposable
{
    private readonly Socket _end;

    private PlayedSerialPort(Socket end, Socket other) => (_end, Other) = (end, other);

    /// <summary>The end for whoever asked for the line.</summary>
    public Socket Other { get; }

    public static async Task<PlayedSerialPort> Open()
    {
        using var listener = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        var place = new UnixDomainSocketEndPoint($"\0{Guid.NewGuid()}");
        listener.Bind(place);
        listener.Listen();
        var other = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        await other.ConnectAsync(place);
        return new(await listener.AcceptAsync(), other);
    }

    /// <summary>Carries bytes until one side hangs up, on which the other hears of it.</summary>
    public async Task Carry(ISerialLine line)
    {
        await Task.WhenAny(CarryIn(line), CarryOut(line));
        await line.Disconnect();
        _end.Dispose();
    }

    public void Dispose()
    {
        Other.Dispose();
        _end.Dispose();
    }

    private async Task CarryOut(ISerialLine line)
    {
        while (await line.Read() is { Length: > 0 } piece) await _end.SendAsync(piece);
    }

    private async Task CarryIn(ISerialLine line)
    {
        var buffer = new byte[100];
        while (await _end.ReceiveAsync(buffer) is > 0 and var count) await line.Write(buffer[..count]);
    }
}
