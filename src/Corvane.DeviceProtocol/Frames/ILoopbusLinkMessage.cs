namespace Corvane.DeviceProtocol;

/// <summary>A message between two addresses on a dive computer's bus.</summary>
public interface ILoopbusLinkMessage
{
    /// <summary>The diagnostic message, its service id first.</summary>
    byte[] Data { get; }

    int MessageType { get; }
}
