namespace Corvane.Foundation;

/// <summary>Where the device is, as far as it can tell and its user wants it to.</summary>
public interface IDevicePosition
{
    bool IsOn { get; }

    /// <summary>Begins to look for the position, which costs power until <see cref="Stop"/>.</summary>
    void Start();

    /// <summary>Has no time limit: the caller cancels when it takes too long.</summary>
    Task<(double Latitude, double Longitude)> Read(CancellationToken cancellation);

    void Stop();
}

public sealed class UnknownDevicePosition : IDevicePosition
{
    public bool IsOn => false;

    public void Start()
    {
    }

    public Task<(double Latitude, double Longitude)> Read(CancellationToken cancellation)
        => Task.FromException<(double Latitude, double Longitude)>(new NotSupportedException("This device does not know where it is."));

    public void Stop()
    {
    }
}
