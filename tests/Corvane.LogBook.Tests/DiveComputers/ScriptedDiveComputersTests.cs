using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public class ScriptedDiveComputersTests
{
    [Fact]
    public void All_are_found_connected_and_identified_but_one_that_tells_no_firmware_id()
    {
        var noDaemon = new BTDesktopDaemon(_ => { });
        var discoverer = DiscovererFactory.GetDeviceDiscoverer(noDaemon, requestMock: true, _ => { });
        using var diver = new DiverWithComputers(ConnectorFactory.GetDeviceConnector(noDaemon, requestMock: true, _ => { }), discoverer, _ => { });
        var (loop, controller) = (diver.Loop, diver.Module.Connections);
        var (found, failed) = (new List<DiscoveredDevice>(), new List<ConnectToDiveComputerResult>());
        discoverer.OnDeviceDiscovered += (_, device) => found.Add(device);
        _ = discoverer.ScanForDevicesAsync(4);
        Assert.Equal(12, found.Count);

        foreach (var device in found)
        {
            controller.Connect(device.Id, device.Name!, device.ConnectionKind, onFail: failed.Add);
            loop.Advance(TimeSpan.FromSeconds(10));
            loop.PumpUntil(() => !controller.IsAttemptingConnection);
        }

        Assert.Equal(found.Where(device => device.Name != "Dunnel").Select(device => device.Id), controller.ConnectedDevices.Select(computer => computer.Device.DeviceId));
        Assert.All(controller.ConnectedDevices, computer => Assert.NotEqual(0u, computer.SerialNumber));
        Assert.Equal(["02-02", "09-09", "08-A0"], controller.ConnectedDevices.Take(3).Select(computer => computer.FirmwareId));
        Assert.Equal(-100, Assert.Single(failed).ErrorCode);
    }
}
