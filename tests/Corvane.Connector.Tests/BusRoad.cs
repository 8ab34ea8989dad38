using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The application's own way on a Linux machine: through the connector program, the system's bus and BlueZ, which is played.</summary>
internal sealed class BusRoad : ConnectorRoad
{
    private readonly PrivateBus _bus = new();
    private PlayedBlueZ? _blueZ;

    public override async ValueTask DisposeAsync()
    {
        await base.DisposeAsync();
        if (_blueZ is not null) await _blueZ.DisposeAsync();
        _bus.Dispose();
    }

    protected override async Task<RunningConnector> Start(string folder)
    {
        if (_blueZ is not null) await _blueZ.DisposeAsync();
        _blueZ = new(_bus.Address, new(folder)) { Pace = PlayedPace.Quick };
        await _blueZ.Start();
        return new(folder, _bus.Address);
    }
}
