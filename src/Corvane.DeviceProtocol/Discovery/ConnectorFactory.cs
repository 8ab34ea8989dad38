namespace Corvane.DeviceProtocol;

/// <summary>Chooses once, at start, what connects dive computers: the connector program, or scripts.</summary>
public static class ConnectorFactory
{
    public static IDeviceConnector GetDeviceConnector(BTDesktopDaemon btDesktopDaemon, bool requestMock, Action<string> logAction) => requestMock
        ? new MockDeviceConnector(MockHelpers.GetMockComputers(), logAction)
        : new ConsoleDaemonDeviceConnectorAdaptor(btDesktopDaemon, logAction);
}
