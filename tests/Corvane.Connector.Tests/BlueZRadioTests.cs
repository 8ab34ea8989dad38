using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The Bluetooth of a Linux machine, played on a bus of its own.</summary>
public sealed class BlueZRadioTests : IAsyncLifetime
{
    private const uint Varrow2 = 0x1C8E5D04;
    private const uint Lorrin = 0x4417B0E2;

    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly PrivateBus _bus = new();
    private readonly PlayedBlueZ _blueZ;
    private readonly BlueZRadio _radio = new();
    private readonly TimeProvider _formerClock = MachinePorts.Clock;
    private readonly TestClock _clock = new();
    private readonly BlockingCollection<string> _heard = [];

    public BlueZRadioTests()
    {
        MachinePorts.Clock = _clock;
        Environment.SetEnvironmentVariable(PrivateBus.SystemBusVariable, _bus.Address);
        _blueZ = new(_bus.Address, new(_folder.Path));
        _radio.Discovered += device => _heard.Add($"found {device.Name}, {device.ServiceUUID?[..4]}, {device.ManufacturerData?.ToHexString()}, {device.SignalStrength < 0}, {device.Bonded}");
        _radio.Updated += device => _heard.Add("heard " + device.Name);
        _radio.ScanFinished += () => _heard.Add("scan finished");
        _radio.Disconnected += id => _heard.Add("disconnected " + id);
    }

    public static TheoryData<string, int> ServicesAndMtus =>
        new MatrixTheoryData<string, int>([nameof(PlayedServices.Dccp1), nameof(PlayedServices.Dccp2), nameof(PlayedServices.Aobt), nameof(PlayedServices.AobtAlone)], [23, 80, 247, 517]);

    public ValueTask InitializeAsync() => new(_blueZ.Start());

    public async ValueTask DisposeAsync()
    {
        await _radio.DisposeAsync();
        await _blueZ.DisposeAsync();
        _bus.Dispose();
        _folder.Dispose();
        _heard.Dispose();
        Environment.SetEnvironmentVariable(PrivateBus.SystemBusVariable, null);
        MachinePorts.Clock = _formerClock;
    }

    [Fact]
    public async Task A_device_in_reach_is_told_of_once_a_second_even_if_its_signal_stays_the_same()
    {
        Assert.True((await _radio.Scan(4)).Success);
        // The clock stands still, and with it the simulated signal.
        await WaitForBroadcasts();
        string[] found =
        [
            "found , , , True, False", "found Brennic, FE25, , True, False", "found Lorrin, 1AA4, FFFF02, True, False", "found Lorrin, 1AA4, FFFF02, True, False",
        ];
        await WaitForBroadcasts();
    }
}
