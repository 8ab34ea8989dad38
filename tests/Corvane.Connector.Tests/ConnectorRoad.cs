/*
 * Reaches the dive computer through a running connector program. Connect keeps one
 * RunningConnector for as long as the folder stays the same and replaces it when another folder
 * comes; DisposeAsync ends the last one.
 */
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The application's own way: through the connector program, which runs as a process of its own.</summary>
internal class ConnectorRoad : Road
{
    private RunningConnector? _connector;

    public override async ValueTask DisposeAsync()
    {
        if (_connector is not null) await _connector.DisposeAsync();
    }

    protected virtual Task<RunningConnector> Start(string folder) => Task.FromResult(new RunningConnector(folder));

    protected override async Task<IDeviceDataLink> Connect(string folder, SimulatedDiveComputer computer)
    {
        // With no connector yet the left side is null, which differs from the folder, so the first
        // call starts one too.
        if (_connector?.Folder != folder)
        {
            if (_connector is not null) await _connector.DisposeAsync();
            _connector = await Start(folder);
        }

        return await _connector.Connect(computer.Id, computer.ConnectionKind);
    }
}
