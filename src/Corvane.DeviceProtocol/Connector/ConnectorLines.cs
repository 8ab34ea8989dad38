namespace Corvane.DeviceProtocol;

/// <summary>The connector's answer to the command with this number.</summary>
public class ConnectorResponse
{
    public int ReceiptNumber { get; set; }
}

public sealed class ConnectorResponseWithPayload<T> : ConnectorResponse
{
    public T? Payload { get; set; }
}

/// <summary>A line that answers nobody: something went wrong in the connector.</summary>
public sealed class CommandError
{
    public int ErrorCode { get; set; }
    public string? ErrorMessage { get; set; }
}

/// <summary>Something that the connector tells unasked.</summary>
public class NamedEvent
{
    public const string DeviceDiscovered = "devicediscovered";
    public const string DeviceRemoved = "deviceremoved";
    public const string DeviceUpdated = "deviceupdated";
    public const string ScanFinished = "scanfinished";
    public const string DeviceDisconnected = "devicedisconnected";
    public const string BlockReady = "blockready";
    public const string PinRequest = "pinrequest";

    /// <summary>The device of the last <see cref="PinRequest"/> needs no answer any more.</summary>
    public const string PinSettled = "pinsettled";

    public string? EventName { get; set; }
}

public sealed class NamedEventWithPayload<T> : NamedEvent
{
    public T? Payload { get; set; }
}
