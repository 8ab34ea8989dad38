using Corvane.Dives;
using Corvane.LogBook.Map;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Map;

public sealed class UserPositionLocationServiceTests : IDevicePosition, IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly UserPositionLocationService _service = new();
    private Task<(double Latitude, double Longitude)> _answer = Task.FromResult((28.5721, 34.5375));
    private int _running;

    public UserPositionLocationServiceTests() => MachinePorts.DevicePosition = this;

    public bool IsOn => true;

    public void Dispose()
    {
        MachinePorts.DevicePosition = new UnknownDevicePosition();
        _log.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_device_that_knows_tells()
    {
        Assert.Equal(new GPSCoordinates(28.5721, 34.5375), _loop.PumpUntil(_service.GetUserLocation()));
        Assert.Equal(0, _running);
    }

    [Fact]
    public void A_device_that_never_finds_out_is_turned_off_after_ten_seconds()
    {
        _answer = new TaskCompletionSource<(double Latitude, double Longitude)>().Task;
        var location = _service.GetUserLocation();
        _loop.Advance(TimeSpan.FromSeconds(9));
        Assert.Equal((false, 1), (location.IsCompleted, _running));
        _loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Null(_loop.PumpUntil(location));
        Assert.Equal(0, _running);
    }

    [Fact]
    public void A_device_that_fails_is_turned_off_too()
    {
        _answer = Task.FromException<(double Latitude, double Longitude)>(new InvalidOperationException("No satellites."));
        Assert.Null(_loop.PumpUntil(_service.GetUserLocation()));
        Assert.Equal(0, _running);
    }

    void IDevicePosition.Start() => _running++;

    Task<(double Latitude, double Longitude)> IDevicePosition.Read(CancellationToken cancellation) => _answer;

    void IDevicePosition.Stop() => _running--;
}
