/*
 * Lets the same test reach a simulated dive computer in several ways, chosen by name. The public
 * Connect finds the computer by its serial number, leaves the link to the road's own Connect and
 * puts a LoopbusCommunicator on top. A road may own a radio or a process, so whoever gets one from
 * Named has to dispose of it.
 */
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>A way from the commands to the simulated dive computers of a folder. What holds on one holds on all.</summary>
internal abstract class Road : IAsyncDisposable
{
    /// <summary>
    /// Holds factories and not roads, so each call of Named gives a fresh one and tests share no
    /// state.
    /// </summary>
    private static readonly Dictionary<string, Func<Road>> Roads = new()
    {
        ["link"] = () => new LinkRoad(),
        ["narrow link"] = () => new RadioRoad(mtu: 80),
        ["wide link"] = () => new RadioRoad(mtu: 247),
        ["connector"] = () => new ConnectorRoad(),
        ["private bus"] = () => new BusRoad(),
    };

    public static TheoryData<string> All => [.. Roads.Keys.Where(name => name != "private bus" || OperatingSystem.IsLinux())];

    public static Road Named(string name) => Roads[name]();

    public async Task<LoopbusCommunicator> Connect(string folder, uint serialNumber, SetTimeStyle clock = SetTimeStyle.NoTimezone)
    {
        // Single throws when the folder has no computer with this number, or more than one.
        var computer = new SimulatedComputers(folder).All.Single(computer => computer.SerialNumber == serialNumber);
        return new(await Connect(folder, computer), supportedCommands: null, clock, targetAddress: 1);
    }

    public virtual ValueTask DisposeAsync() => ValueTask.CompletedTask;

    /// <param name="computer">As it was found; a road that leads out of the process goes by its id.</param>
    protected abstract Task<IDeviceDataLink> Connect(string folder, SimulatedDiveComputer computer);

    private sealed class LinkRoad : Road
    {
        protected override Task<IDeviceDataLink> Connect(string folder, SimulatedDiveComputer computer) => Task.FromResult<IDeviceDataLink>(new SimulatedLink(computer));
    }

    private sealed class RadioRoad(int mtu) : Road
    {
        private Radio? _radio;

        public override ValueTask DisposeAsync() => _radio?.DisposeAsync() ?? ValueTask.CompletedTask;

        protected override async Task<IDeviceDataLink> Connect(string folder, SimulatedDiveComputer computer)
        {
            _radio = new(new SimulatedBluetooth(new(folder) { Mtu = mtu }));
            var connection = await _radio.Connect(computer.Id, computer.ConnectionKind, default);
            // Checked before the link is used, so that a failed attempt shows the radio's own
            // message.
            Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
            return connection.Link!;
        }
    }
}
