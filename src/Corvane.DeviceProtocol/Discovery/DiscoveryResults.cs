/*
 * Holds the answers to discovery commands, whose collections start empty rather than null, and the
 * event data for a scan's end, which adds nothing.
 */
namespace Corvane.DeviceProtocol;

public sealed class RequestAvailableScanTypesResult : BaseResponse
{
    public List<int> AvailableScanTypes { get; set; } = [];
}

public sealed class ScanForDevicesResult : BaseResponse
{
    public int InitiatedScanType { get; set; }
}

public sealed class StopScanForDevicesResult : BaseResponse;

public sealed class GetBondedDevicesResult : BaseResponse
{
    public DiscoveredDevice[] BondedDevices { get; set; } = [];
}

public sealed class ScanFinishedEventArgs : EventArgs;
