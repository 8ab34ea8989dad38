namespace Corvane.DeviceProtocol;

/// <summary>Error codes by which callers decide how to go on.</summary>
public static class DeviceResponseCodes
{
    /// <summary>No answer came in time.</summary>
    public const int TIMED_OUT = 10;

    public const int ERROR_UNSUPPORTED_COMMAND = 0x1001;

    /// <summary>A dive that the computer no longer holds: the others can still be fetched.</summary>
    public const int OUT_OF_RANGE = 0x31;

    /// <summary>The transfer of dives has ended with this error.</summary>
    public const int FATAL_ERROR = 0x49;
}
