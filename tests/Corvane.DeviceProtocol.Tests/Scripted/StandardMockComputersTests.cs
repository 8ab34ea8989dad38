/*
 * Takes the catalogue of mock computers through searching and connecting, with the factories asked
 * for mocks. A test starts a scan or a connection, advances the pumped loop so that the delays
 * pass without real waiting, and then pumps the task to its end. The catalogue also supplies the
 * ids, kinds and names with which Connect is called.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class StandardMockComputersTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    /// <summary>
    /// Both factories take a daemon even when mocks are requested; the callback of this one does
    /// nothing.
    /// </summary>
    private readonly BTDesktopDaemon _noDaemon = new(_ => { });

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void The_script_files_are_those_of_the_catalogue()
        => Assert.Equal(MockHelpers.ScriptNames.Select(name => StandardMockComputers.All[name].ToJson()), MockHelpers.GetMockComputers().Select(computer => computer.ToJson()));

    [Theory]
    [InlineData(ConnectionKinds.Classic, "Dunnel Brennic Quillet Quillet_2 Ovik Varrow Unknown_Device")]
    [InlineData(ConnectionKinds.LowEnergy, "Quillet_2 Varrow Varrow_AI Ovik_2 Hessik Hessik Unknown_Device Talvin")]
    [InlineData(4, "Dunnel Brennic Quillet Quillet_2 Ovik Varrow Varrow_AI Ovik_2 Hessik Hessik Unknown_Device Talvin")]
    [InlineData(5, "Quillet_2 Varrow Unknown_Device")]
    public void A_search_finds_the_computers_of_its_kind(int scanType, string names)
    {
        var discoverer = DiscovererFactory.GetDeviceDiscoverer(_noDaemon, requestMock: true, _ => { });
        var (found, heard) = (new List<DiscoveredDevice>(), new List<DiscoveredDevice>());
        discoverer.OnDeviceDiscovered += (_, device) => found.Add(device);
        discoverer.OnDeviceUpdated += (_, device) => heard.Add(device);
        var scan = discoverer.ScanForDevicesAsync(scanType);
        _loop.Advance(TimeSpan.FromSeconds(10));
        Assert.Equal(scanType, _loop.PumpUntil(scan).InitiatedScanType);
        // Type 4 finds the computers of both kinds: 7 classic and 8 low-energy names, less the 3
        // in both lists, make 12. Type 5 finds just those 3. Spaces inside a name become
        // underscores so that the joined list stays readable as names.
        Assert.Equal(names, string.Join(' ', found.Select(device => device.Name!.Replace(' ', '_'))));
        Assert.Equal(found.Select(device => (device.Id, device.SignalStrength - 3)), heard.Select(device => (device.Id, device.SignalStrength)));
        // The strength goes by the place in the search and not by the computer: Dunnel has -30 in
        // a classic search, and Quillet 2 has it in a low-energy one.
        Assert.Equal([-30, -35, -40], found.Select(device => device.SignalStrength).Take(3));
    }

    [Fact]
    public void Every_computer_is_connected_and_tells_who_it_is()
    {
        foreach (var (name, computer) in StandardMockComputers.All)
        {
            var result = Connect(computer.ConnectionId, computer.ConnectionType, computer.Description);
            Assert.True(result.Success, $"{name}: {result.ErrorMessage}");
            var communicator = result.ConnectedDevice!.Communicator;
            Assert.Matches("^[0-9A-F]+$", _loop.PumpUntil(communicator.GetSerialNumberAsync()).Data);
            // These two have no FWID code to give, so for them a failure is the right answer.
            Assert.Equal(computer.Description is not ("Brennic" or "Dunnel"), _loop.PumpUntil(communicator.GetFWIDCodeAsync()).Success);
            Assert.True(_loop.PumpUntil(communicator.SendUpdateStartupTextAsync("Ann", "Lee")).Success);
        }
    }

    /// <summary>
    /// A search does find a Talvin, so these rows show that a known name does not make up for an id
    /// that is not there.
    /// </summary>
    [Theory]
    [InlineData("00:00:00:00:00:0C", ConnectionKinds.Classic)]
    [InlineData("nobody", ConnectionKinds.LowEnergy)]
    public void A_computer_that_is_not_there_fails_to_connect_at_once(string id, int kind)
        => Assert.Equal((false, -1, id), Outcome(Connect(id, kind, "Talvin")));

    private static (bool, int, string) Outcome(ConnectToDiveComputerResult result) => (result.Success, result.ErrorCode, result.DeviceId);

    private ConnectToDiveComputerResult Connect(string id, int kind, string name)
    {
        var connector = ConnectorFactory.GetDeviceConnector(_noDaemon, requestMock: true, _ => { });
        var connection = connector.ConnectToDevice(id, kind, name);
        // The connection is already under way here, so its delays fall within these five seconds.
        _loop.Advance(TimeSpan.FromSeconds(5));
        return _loop.PumpUntil(connection);
    }
}
