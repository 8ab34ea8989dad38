using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A dive computer on the line, and what it said of itself.</summary>
public sealed class ConnectedDiveComputer(ConnectedOneTimeDevice device)
{
    private readonly TaskCompletionSource _gone = new();

    public ConnectedOneTimeDevice Device { get; } = device;

    /// <summary>0 when it didn't tell.</summary>
    public uint SerialNumber { get; internal set; }

    /// <summary>Names the kind of firmware, such as "02-0A".</summary>
    public string FirmwareId { get; internal set; } = "";

    public bool IsGone => _gone.Task.IsCompleted;

    /// <summary>Its version and kind; none when it doesn't tell.</summary>
    public async Task<string?> GetFirmwareVersion()
    {
        if (!Device.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetCurrentFirmwareVersionStringAsync))) return null;
        try
        {
            return (await Device.Communicator.GetCurrentFirmwareVersionStringAsync()).Data;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The firmware version was not read: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }

    /// <summary>Ends with the link.</summary>
    internal Task Gone => _gone.Task;

    internal void HasGone() => _gone.TrySetResult();
}
