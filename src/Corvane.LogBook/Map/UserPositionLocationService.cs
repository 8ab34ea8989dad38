/*
 * Reads the device's position once per call, where a new call first cancels the pending one
 * through the shared _stopReading, and a failed, late or cancelled reading ends as null rather
 * than as an exception.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>Finds out where the diver is, when the device can tell.</summary>
public sealed class UserPositionLocationService
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(10);

    private Action? _stopReading;

    public static bool LocationServicesEnabled() => MachinePorts.DevicePosition.IsOn;

    /// <summary>None when the device doesn't find out within ten seconds, or was asked anew meanwhile.</summary>
    public async Task<GPSCoordinates?> GetUserLocation()
    {
        _stopReading?.Invoke();
        using var reading = new CancellationTokenSource();
        Action stop = reading.Cancel;
        _stopReading = stop;
        using var late = new CancellationTokenSource(LongestWait, MachinePorts.Clock);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(reading.Token, late.Token);
        var device = MachinePorts.DevicePosition;
        try
        {
            device.Start();
            // WaitAsync ends the wait at the token even if Read does not heed it.
            var (latitude, longitude) = await device.Read(end.Token).WaitAsync(end.Token);
            return new(latitude, longitude);
        }
        catch (Exception ex)
        {
            if (!reading.IsCancellationRequested) LogManager.Trace($"The device does not say where it is: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
        finally
        {
            // A newer call may have put its own delegate here, which must stay. Clearing comes
            // before the using disposes reading, because Cancel on a disposed source throws.
            if (_stopReading == stop) _stopReading = null;
            device.Stop();
        }
    }
}
