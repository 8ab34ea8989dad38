namespace Corvane.DeviceProtocol;

/// <summary>Where the lines about the traffic with dive computers go. They come from any thread.</summary>
public interface ILogger
{
    void Log(LogLevel level, string message);
}
