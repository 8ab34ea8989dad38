/*
 * Fails by faulted tasks: a request for a device or a link returns a task that already holds a
 * RadioException. Stopping a scan, answering a PIN and disposing succeed and do nothing, so a
 * caller can clean up without handling an error. The events accept handlers and drop them.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Stands for Bluetooth where there is none that this program can use: every search and connection fails with the same reason.</summary>
internal sealed class AbsentBluetooth : IBluetooth
{
    public event Action<BluetoothDevice>? Discovered { add { } remove { } }
    public event Action<BluetoothDevice>? Updated { add { } remove { } }
    public event Action<BluetoothDevice>? Removed { add { } remove { } }
    public event Action? ScanFinished { add { } remove { } }
    public event Action<PinCommand>? PinRequested { add { } remove { } }
    public event Action<string>? PinSettled { add { } remove { } }

    public Task Scan(int kind) => Fail<bool>();

    public Task StopScan() => Task.CompletedTask;

    public Task<IReadOnlyList<BluetoothDevice>> GetBondedDevices() => Fail<IReadOnlyList<BluetoothDevice>>();

    public Task<BluetoothDevice> Find(string address, CancellationToken cancellation) => Fail<BluetoothDevice>();

    public Task<IGattLink> Connect(string address, CancellationToken cancellation) => Fail<IGattLink>();

    public Task<ISerialLine> ConnectSerialLine(string address, CancellationToken cancellation) => Fail<ISerialLine>();

    public Task Pair(string address, CancellationToken cancellation) => Fail<bool>();

    public void AnswerPin(PinCommand answer)
    {
    }

    public ValueTask DisposeAsync() => ValueTask.CompletedTask;

    /// <summary>
    /// The exception is stored in the task and not thrown by the call, so it surfaces where the
    /// task is awaited. Methods that return a plain Task use T = bool, whose value nobody sees.
    /// </summary>
    private static Task<T> Fail<T>() => Task.FromException<T>(new RadioException(LinkStatusCode.NO_BLUETOOTH_RADIO, "dc_bt/no_bluetooth_on_this_system"));
}
