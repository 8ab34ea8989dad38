using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A dive computer on the line, and what it said of itself.</summary>
public sealed class ConnectedDiveComputer(ConnectedOneTimeDevice device)
{
    private readonly TaskCompletionSource _gone = new();

    public ConnectedOneTimeDevice Device { get; } = device;

    /// <summary>0 when the dive computer didn't tell it.</summary>
    public uint SerialNumber { get; internal set; }

    /// <summary>Names the kind of firmware, such as "02-0A".</summary>
    public string FirmwareId { get; internal set; } = "";

    /// <summary>None until it is known who it is. From then on, everything is said through the agent's queue.</summary>
    public DCDeviceAgent? Agent { get; internal set; }

    /// <summary>Nobody asked for the connection.</summary>
    public bool IsAutomatic { get; internal set; }

    /// <summary>The dive computer was never connected before.</summary>
    public bool IsNew { get; internal set; }

    public bool IsGone => _gone.Task.IsCompleted;

    /// <summary>Completes when the link has ended.</summary>
    internal Task Gone => _gone.Task;

    /// <summary>The disconnecting that is under way or done; none until somebody asks for it.</summary>
    internal Task? Farewell { get; set; }

    internal void HasGone() => _gone.TrySetResult();
}
