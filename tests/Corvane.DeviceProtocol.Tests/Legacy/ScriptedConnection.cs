/*
 * Plays the Bluetooth side of a connector and keeps what it is sent. Send stores the raw packet,
 * strips its frame, stores the request, then asks Answer for the replies and passes them to Say.
 * Say wraps a message in a frame and Hear raises DataReceived, so a test can also speak unasked or
 * deliver pieces of a frame. Connecting and disconnecting succeed at once by raising their events.
 */
namespace Corvane.DeviceProtocol.Tests;

/// <summary>A Bluetooth link to an older dive computer that says what the test wants it to say.</summary>
internal sealed class ScriptedConnection : IBluetoothConnection
{
    public event Action? DeviceConnected;
    public event Action? DeviceDisconnected;
    public event Action<DeviceDiscoveredEvent>? DeviceDiscovered;
    public event Action<byte[]>? DataReceived;
    public event Action<LinkStatusInfoEventArgs>? LinkStatusInfo;
    public event Action<LinkStatusErrorEventArgs>? LinkStatusError;
    public event Action? OnBluetoothFailedInitialization;

    public ConnectionState BluetoothState { get; set; } = ConnectionState.ConnectedLE;

    public string FoundDeviceAddress { get; private set; } = "";

    /// <summary>The messages that answer a request.</summary>
    public Func<byte[], byte[][]> Answer { get; set; } = _ => [];

    /// <summary>All requests so far, without frames.</summary>
    public List<byte[]> Requests { get; } = [];

    /// <summary>
    /// The same requests as they went out, with frame and escapes.
    /// </summary>
    public List<byte[]> Packets { get; } = [];

    public void ConnectTo(string address)
    {
        FoundDeviceAddress = address;
        DeviceConnected.Raise();
    }

    /// <summary>
    /// Raises one of each event a search can cause, whatever computer is passed in.
    /// </summary>
    public void Initialize(DiveComputer? dc)
    {
        LinkStatusInfo.Raise(new("110,Scanning for dive computer..."));
        DeviceDiscovered.Raise(new("A1", "Brennic", ""));
        LinkStatusError.Raise(new("160,No."));
        OnBluetoothFailedInitialization.Raise();
    }

    public void Disconnect(Action? onSuccess = null) => DeviceDisconnected.Raise();

    public void Send(byte[] bytes)
    {
        Packets.Add(bytes);
        // The four bytes are FF, the device and the length. Decoding comes first, because escapes
        // would otherwise shift what follows.
        var request = SLIPUtil.Decode(bytes)![4..];
        // Recorded before Answer runs, so a script can go by the number of requests including the
        // present one.
        Requests.Add(request);
        foreach (var reply in Answer(request)) Say(reply);
    }

    public void ChangeBTLEPriority(LEPriority priority)
    {
    }

    public void EnableLogging(bool enable)
    {
    }

    public void Say(params byte[] message) => Hear(Pack(message));

    /// <summary>
    /// Takes bytes as they are, which may be part of a frame or several.
    /// </summary>
    public void Hear(byte[] bytes) => DataReceived.Raise(bytes);

    /// <summary>
    /// Usable without a link, so that a test can cut a framed reply or join several.
    /// </summary>
    public static byte[] Pack(params byte[] message) => SLIPUtil.Encode(new LoopbusLinkMessageDCCP1(1, 0xFF, 0, message).DataGram);
}
