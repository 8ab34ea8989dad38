/*
 * Answers radio requests at once with a result object that carries an error code and the reason
 * given to the constructor. A caller therefore learns of the failure by looking at the result, as
 * no exception is thrown and no task faults. The result methods go through one generic helper, and
 * nothing is kept between calls.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Stands for Bluetooth where there is none that this program can use: every search and connection fails with the same reason.</summary>
/// <param name="reason">A sentence for the diver.</param>
internal sealed class AbsentRadio(string reason) : IRadio
{
    /// <summary>
    /// The empty accessors drop the handler, so subscribing is allowed but keeps no reference to
    /// the subscriber, and there is no backing field to raise.
    /// </summary>
    public event Action<DiscoveredDevice>? Discovered { add { } remove { } }
    public event Action<DiscoveredDevice>? Updated { add { } remove { } }
    public event Action<DiscoveredDevice>? Removed { add { } remove { } }
    public event Action? ScanFinished { add { } remove { } }
    public event Action<string>? Disconnected { add { } remove { } }
    public event Action<PinCommand>? PinRequested { add { } remove { } }

    public RequestAvailableScanTypesResult GetScanTypes() => Fail<RequestAvailableScanTypesResult>();

    public Task<ScanForDevicesResult> Scan(int kind) => Task.FromResult(Fail<ScanForDevicesResult>());

    public Task<StopScanForDevicesResult> StopScan() => Task.FromResult(Fail<StopScanForDevicesResult>());

    public Task<GetBondedDevicesResult> GetBondedDevices() => Task.FromResult(Fail<GetBondedDevicesResult>());

    public Task<RadioConnection> Connect(string deviceId, int kind, CancellationToken cancellation) => Task.FromResult(new RadioConnection(Fail<ConnectionResult>()));

    public Task<QueryConnectionProtocolResult> GetProtocols(string deviceId, int kind) => Task.FromResult(Fail<QueryConnectionProtocolResult>());

    public Task<PairingResult> Pair(string deviceId, int kind) => Task.FromResult(Fail<PairingResult>());

    public void AnswerPin(PinCommand answer)
    {
    }

    public Task<DisconnectDeviceResult> Disconnect(string deviceId) => Task.FromResult(Fail<DisconnectDeviceResult>());

    public ValueTask DisposeAsync() => ValueTask.CompletedTask;

    /// <summary>
    /// The constraints let one method fill in any response type: new() creates it, and BaseResponse
    /// has the two error properties.
    /// </summary>
    private T Fail<T>()
        where T : BaseResponse, new()
        => new() { ErrorCode = LinkStatusCode.NO_BLUETOOTH_RADIO, ErrorMessage = reason };
}
