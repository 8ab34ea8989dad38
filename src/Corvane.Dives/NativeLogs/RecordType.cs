namespace Corvane.Dives;

/// <summary>First byte of each record of a native log.</summary>
internal static class RecordType
{
    public const byte Empty = 0x00;
    public const byte DiveSample = 0x01;
    public const byte FreediveSamples = 0x02;
    public const byte AveloSample = 0x03;
    public const byte Opening0 = 0x10;
    public const byte Opening4 = 0x14;
    public const byte Opening9 = 0x19;
    public const byte Closing0 = 0x20;
    public const byte Closing8 = 0x28;
    public const byte Closing9 = 0x29;
    public const byte InfoEvent = 0x30;
    public const byte SampleExtension = 0xE1;

    /// <summary>The final record begins with these two bytes.</summary>
    public const byte Final = 0xFF;
    public const byte FinalSecond = 0xFD;
}
