namespace Corvane.Dives;

public static class RawDiveLogParserDecider
{
    /// <summary>A new reader for the log; a <see cref="BrennicStyleLogParser"/> when it is a memory image, which may hold several dives.</summary>
    public static IDiveLogParser Decide(byte[] rawLog) => rawLog is not null
        ? Decide(rawLog.AsSpan())
        : throw new ArgumentNullException(null, "Decider can't decide if there is no data to decide with!");

    public static IDiveLogParser Decide(ReadOnlySpan<byte> rawLog)
    {
        var kind = RawDiveLogDescriminator.WhatKindIsThis(rawLog);
        return kind.NativeVersion > 0 ? new QuilletNativeLogParser(kind.NativeVersion) : new BrennicStyleLogParser();
    }
}
