namespace Corvane.DeviceProtocol;

/// <summary>A link to a dive computer, or why there is none.</summary>
public class ConnectDeviceResult : BaseResponse
{
    public const int COULD_NOT_PARSE_ADDRESS = 1;
    public const int UNKNOWN_CONNECTION_TYPE = 2;
    public const int COULD_NOT_CONNECT = 3;
    public const int BLUETOOTH_NOT_ENABLED = 4;
    public const int NO_CORVANE_SERVICE = 5;
    public const int COULD_NOT_CONNECT_133 = 133;
    public const int NOT_FOUND_FROM_ADDRESS = 134;

    public IDeviceDataLink? DeviceConnection { get; set; }
}
