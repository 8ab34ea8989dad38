/*
 * Checks the list of discovered devices: what gets in, how later reports change it, when devices
 * leave it, and who is told. A played Bluetooth supplies reports and scan results, and a pumped
 * loop carries them to the list and moves its clock, so a test pumps or advances before it looks.
 * The last two tests need neither, as they call the static sorting and filtering of devices
 * directly.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class BluetoothPersistentDeviceDiscoverTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly PlayedBluetooth _bluetooth = new();
    private readonly BluetoothPersistentDeviceDiscover _list;
    /// <summary>
    /// The list's events in their order, each as a sign and the device id: + for discovered, ~ for
    /// updated, - for removed.
    /// </summary>
    private readonly List<string> _heard = [];

    public BluetoothPersistentDeviceDiscoverTests()
    {
        _list = new BluetoothPersistentDeviceDiscover(_bluetooth);
        _list.OnDeviceDiscovered += (_, device) => _heard.Add("+" + device.Id);
        _list.OnDeviceUpdated += (_, device) => _heard.Add("~" + device.Id);
        _list.OnDeviceRemoved += (_, device) => _heard.Add("-" + device.Id);
    }

    public void Dispose() => _loop.Dispose();

    /// <summary>
    /// A null in the last column means not listed, while "" means listed without a name. Only
    /// bonded devices are left out, and only at a signal of -32768 or 0; the same -32768 does no
    /// harm to a device that isn't bonded. Nameless devices get a model name when their id begins
    /// with 10: or 13: here. In the last row the line breaks become one space and the name is cut
    /// to 40 characters, the ellipsis included.
    /// </summary>
    [Theory]
    [InlineData("AA", "Lorrin", false, -32768, "Lorrin")]
    [InlineData("AA", "Lorrin", true, -60, "Lorrin")]
    [InlineData("AA", "Lorrin", true, -32768, null)]
    [InlineData("AA", "Lorrin", true, 0, null)]
    [InlineData("10:22", "", false, -60, "Brennic???")]
    [InlineData("13:22", null, false, -60, "Quillet???")]
    [InlineData("AA", null, false, -60, "")]
    [InlineData("AA", "Lorrin\n\nYour log book is damaged. To keep it, call …", false, -60, "Lorrin Your log book is damaged. To kee…")]
    public void A_device_is_listed_unless_the_system_only_remembers_it(string id, string? name, bool isBonded, int signal, string? listedName)
    {
        _bluetooth.Find(new DiscoveredDevice { Id = id, Name = name, Bonded = isBonded, SignalStrength = signal });
        _loop.PumpAll();
        Assert.Equal(listedName, _list.GetDevice(id)?.Name);
    }

    [Fact]
    public void Later_reports_go_into_the_device_that_is_listed()
    {
        _bluetooth.Find(new DiscoveredDevice { Id = "AA", SignalStrength = -80, ManufacturerData = [1] });
        _loop.PumpAll();
        var device = _list.GetDevice("AA")!;
        // This report mixes what must be taken over with what must not. The name and the service
        // fill gaps, the signal of -32768 ends up as 0, and the manufacturer data stays at the
        // first report's [1].
        _bluetooth.Update(new DiscoveredDevice { Id = "AA", Name = "Lorrin", SignalStrength = -32768, ServiceUUID = "service", ManufacturerData = [2] });
        _loop.PumpAll();

        Assert.Same(device, Assert.Single(_list.DiscoveredDeviceList));
        Assert.Equal(("Lorrin", 0, "service", 1), (device.Name, device.SignalStrength, device.ServiceUUID, device.ManufacturerData![0]));
        Assert.Equal(["+AA", "~AA"], _heard);
    }

    [Fact]
    public async Task A_search_that_never_begins_is_no_dive_computers_fault()
    {
        // From a dive computer, code 10 is told as an answer that did not come in time. From a
        // scan it has to lead to a text about the search instead.
        _bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = 10 };
        var result = await _list.StartBackgroundScan(ScanTypes.Divers);
        Assert.Equal("The search for dive computers has stopped. Try again.", LanguageBTErrorMessageFriendly.GetErrorMessage(result.ErrorCode, result.ErrorMessage));
    }

    [Fact]
    public async Task A_device_that_falls_silent_leaves_the_list()
    {
        await _list.StartBackgroundScan(ScanTypes.Divers);
        _bluetooth.Find(new DiscoveredDevice { Id = "silent" });
        _bluetooth.Find(new DiscoveredDevice { Id = "removed" });
        // The clock reads 4 seconds at the loss, then 5.5, 20.5 and 30.5. The lost device is still
        // listed 1.5 seconds after its loss and gone 16.5 seconds after it. The silent one
        // outlasts 20.5 seconds without a report, but not 30.5.
        _loop.Advance(TimeSpan.FromSeconds(4));
        _bluetooth.Lose(new DiscoveredDevice { Id = "removed" });
        _loop.Advance(TimeSpan.FromSeconds(1.5));
        Assert.Equal(2, _list.DiscoveredDeviceArray.Length);
        _loop.Advance(TimeSpan.FromSeconds(15));
        Assert.Equal(["silent"], _list.DiscoveredDeviceArray.Select(device => device.Id));
        _loop.Advance(TimeSpan.FromSeconds(10));
        Assert.Equal(["+silent", "+removed", "-removed", "-silent"], _heard);
    }

    /// <summary>A sweep that restarts the wait by which it was cancelled would go on in every frame.</summary>
    [Fact]
    public async Task A_scan_can_be_started_again_while_it_runs()
    {
        await _list.StartBackgroundScan(ScanTypes.Divers);
        await _list.StartBackgroundScan(ScanTypes.Background);
        // Real time has to pass here, so that a sweep cancelled by the second start gets the
        // chance to run on.
        _loop.PumpUntil(Task.Delay(20));
        _loop.PumpAll();
        Assert.Equal((true, true), (_list.IsScanning, _list.CurrentlyBackgroundScanning));
    }

    [Fact]
    public async Task A_scan_that_fails_in_whatever_way_counts_as_stopped()
    {
        _bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = 4 };
        Assert.Equal(4, (await _list.StartBackgroundScan(ScanTypes.Background)).ErrorCode);
        Assert.Equal((false, false), (_list.IsScanning, _list.CurrentlyBackgroundScanning));

        using var log = new CapturedLog();
        // An exception must not reach the caller. It comes back as an unsuccessful result, and the
        // list no longer counts as scanning.
        _bluetooth.Scan = () => throw new IOException("The adapter was pulled out.");
        Assert.False((await _list.StartBackgroundScan(ScanTypes.Divers)).Success);
        Assert.False(_list.IsScanning);

        _bluetooth.Scan = () => new ScanForDevicesResult { Success = true };
        await _list.StartBackgroundScan(ScanTypes.Background);
        // Here the scan began well and ends later, so the flags are cleared by its end and not by
        // the result of the start.
        _bluetooth.FinishScan();
        _loop.PumpAll();
        Assert.Equal((false, false), (_list.IsScanning, _list.CurrentlyBackgroundScanning));
    }

    [Fact]
    public void Subscribers_hear_of_their_device_by_id_once_and_by_name_as_often_as_they_asked()
    {
        var alerts = new List<string>();
        // The prefix tells alerts that came by id from those that came by name.
        _list.SetAutoConnectAction((alert, _) => alerts.Add($"known {alert}"));
        _list.SubscribeAutoConnectForDeviceId("AA");
        _list.SubscribeAutoConnectForDeviceId("AA");
        _list.SubscribeForModel("Lorrin", ByName);
        _list.SubscribeForModel("Lorrin", ByName);
        _bluetooth.Find(new DiscoveredDevice { Id = "AA", Name = "Lorrin" });
        _bluetooth.Find(new DiscoveredDevice { Id = "BB", Name = "Phone" });
        _loop.PumpAll();
        Assert.Equal(["known Discovered", "Discovered", "Discovered"], alerts);

        alerts.Clear();
        // One of two subscriptions is taken back for each. The id was held just once, so nothing
        // is left of it, while one of the two by name remains and hears of the removal.
        _list.UnsubscribeAutoConnectForDeviceId("AA");
        _list.UnsubscribeForModel("Lorrin", ByName);
        _list.RemoveDevice("AA");
        Assert.Equal(["Removed"], alerts);

        void ByName(DeviceAlertType alert, DiscoveredDevice device) => alerts.Add(alert.ToString());
    }

    /// <summary>
    /// Type 0 puts the dive computers first, then the other devices, and drops the nameless one.
    /// Type 1 keeps the dive computers alone, in the order given. Type 2 keeps all six in that
    /// order; the double comma is the nameless device.
    /// </summary>
    [Theory]
    [InlineData(0, "Lorrin TX,Varrow 2,Quillet???,Phone,Speaker")]
    [InlineData(1, "Varrow 2,Lorrin TX,Quillet???")]
    [InlineData(2, "Varrow 2,Speaker,,Phone,Lorrin TX,Quillet???")]
    public void Dive_computers_are_offered_first_or_alone(int sortType, string names)
    {
        List<DiscoveredDevice> devices =
        [
            new() { Name = "Varrow 2" },
            new() { Name = "Speaker", SignalStrength = -70 },
            new() { Name = "", SignalStrength = -20 },
            new() { Name = "Phone", SignalStrength = -40 },
            new() { Name = "Lorrin TX" },
            new() { Name = "Quillet???", Id = "13:00" },
        ];
        Assert.Equal(names, string.Join(',', BluetoothPersistentDeviceDiscover.ProcessCorvaneDevicesList(devices, sortType).Select(device => device.Name)));
    }

    /// <summary>
    /// A device counts as newer when it sends manufacturer data. It is then offered only if it is
    /// bonded or shows the first of these two services; the second service doesn't help.
    /// </summary>
    [Theory]
    [InlineData(false, null, false, true)]
    [InlineData(true, null, false, false)]
    [InlineData(true, null, true, true)]
    [InlineData(true, "1aa44039-1667-4b29-87cc-dfecaaf31d97", false, true)]
    [InlineData(true, "fe25c237-0ece-443c-b0aa-e02033e7029d", false, false)]
    public void Newer_dive_computers_are_offered_only_when_they_can_be_connected(bool isNewer, string? service, bool isBonded, bool isOffered)
    {
        var device = new DiscoveredDevice { Id = "AA", ManufacturerData = isNewer ? [1] : [], ServiceUUID = service, Bonded = isBonded };
        Assert.Equal(isOffered, ConnectionUtil.FilterForConnectableDevices([device]).Count == 1);
        // An id in the second argument is left out, even where the device would be offered
        // otherwise.
        Assert.Empty(ConnectionUtil.FilterForConnectableDevices([device], ["AA"]));
    }
}
