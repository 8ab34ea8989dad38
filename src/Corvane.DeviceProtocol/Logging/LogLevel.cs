namespace Corvane.DeviceProtocol;

/// <summary>The lower, the more severe.</summary>
public enum LogLevel
{
    Error = 1,
    Warn = 2,
    Info = 3,
    Debug = 4,
    Spam = 5,
}
