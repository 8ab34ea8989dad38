namespace Corvane.DeviceProtocol;

/// <summary>How a link came about.</summary>
public sealed class ConnectionResult : BaseResponse
{
    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionKind { get; set; }

    /// <summary>1 for DCCP1, 2 for DCCP2.</summary>
    public int ConnectionProtocol { get; set; }

    public string? DeviceId { get; set; }
}

public sealed class DisconnectDeviceResult : BaseResponse;

public sealed class PairingResult : BaseResponse;

public sealed class QueryConnectionProtocolResult : BaseResponse
{
    public List<int> ConnectionProtocols { get; set; } = [];
}
