namespace Corvane.DeviceProtocol;

/// <summary>What tells the connector's lines apart: an event has a name, an error a code, an answer its command's number.</summary>
internal sealed class ConnectorLine
{
    public string? EventName { get; set; }
    public int ErrorCode { get; set; }
    public int ReceiptNumber { get; set; }
}
