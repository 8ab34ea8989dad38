namespace Corvane.DeviceProtocol;

/// <summary>In which form a dive computer keeps its dives.</summary>
public enum LogSupportedFormat : uint
{
    QuilletNativeFormat = 0x80,
    BrennicLike = 0xC0,
    Brennic = 0xDD,
}
