namespace Corvane.DeviceProtocol;

/// <summary>Chooses once, at start, what finds dive computers: the connector program, or scripts.</summary>
public static class DiscovererFactory
{
    public static IDeviceDiscoverer GetDeviceDiscoverer(BTDesktopDaemon btDesktopDaemon, bool requestMock, Action<string> logAction) => requestMock
        ? new MockDeviceDiscoverer(MockHelpers.GetMockComputers(), MockHelpers.GetBondedMockComputers(), logAction)
        : new ConsoleDaemonDeviceDiscovererAdaptor(btDesktopDaemon, logAction);
}
