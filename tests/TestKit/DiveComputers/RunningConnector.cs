using Corvane.DeviceProtocol;
using Xunit;

namespace Corvane.TestKit;

/// <summary>The connector program as the application starts it, with the simulated dive computers of a folder.</summary>
public sealed class RunningConnector : IAsyncDisposable
{
    private const string Simulate = "CORVANE_SIMULATE";

    /// <param name="folder">Of the dive computers.</param>
    /// <param name="systemBus">Where BlueZ has them in reach, if the connector isn't to simulate them itself.</param>
    public RunningConnector(string folder, string? systemBus = null)
    {
        Folder = folder;
        Environment.SetEnvironmentVariable(Simulate, systemBus is null ? folder : null);
        Environment.SetEnvironmentVariable(PrivateBus.SystemBusVariable, systemBus);
    }

    public string Folder { get; }

    public BTDesktopDaemon Daemon { get; } = new(_ => { });

    public async Task<IDeviceDataLink> Connect(string deviceId, int kind = ConnectionKinds.LowEnergy)
    {
        var connection = await Daemon.Ask<ConnectionResult>(
            new ConnectCommand { CommandName = Command.CONNECT, DeviceID = deviceId, ConnectionKind = kind }, 35_000);
        Assert.True(connection.Success, connection.ErrorMessage);
        return new ConsoleDaemonDiveComputerDataLinkAdaptor(deviceId, connection.ConnectionKind, connection.ConnectionProtocol, Daemon);
    }

    public async ValueTask DisposeAsync()
    {
        await Daemon.DisposeAsync();
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        Environment.SetEnvironmentVariable(Simulate, null);
        Environment.SetEnvironmentVariable(PrivateBus.SystemBusVariable, null);
    }
}
