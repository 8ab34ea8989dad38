namespace Corvane.Foundation;

/// <summary>What an address in the log memory of a dive computer tells of the log there.</summary>
public static class LogMemoryAddress
{
    /// <summary>Whether the log is a native one, with or without its final record.</summary>
    public static bool IsQnfMemoryAddress(uint address) => address is >= 0x80000000 and < 0xB0000000;

    public static bool IsDiagnosticMemoryAddress(uint address) => address >> 28 == 0xB;
}
