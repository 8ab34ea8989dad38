using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>How an attempt to connect ended, and the link if there is one.</summary>
public sealed record RadioConnection(ConnectionResult Result, IDiveComputerDataLink? Link = null);
