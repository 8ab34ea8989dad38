using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <summary>A command has come to its end.</summary>
/// <param name="CommandLine">The one that it was.</param>
/// <param name="Response">What was read: hexadecimal pairs with a dash between them. Otherwise empty.</param>
public sealed record CommandCompleteEventArgs(ConnectorCommand CommandLine, bool Succeeded, string Response);

/// <summary>A search has found a device.</summary>
public sealed record DeviceDiscoveredEvent(string Address, string Name, string Service);

/// <summary>A file with dives has been written.</summary>
/// <param name="LogFormat">One of the constants here.</param>
public sealed record DiveLogDownloadedEventArgs(string filename, int LogFormat)
{
    /// <summary>The file holds the dive computer's whole memory.</summary>
    public const int LEGACY_LOG_FORMAT = 0;
    public const int SELECTIVE_LOG_FORMAT = 1;
    public const int QUILLETNATIVE_LOG_FORMAT = 2;
    public const int DIAGNOSTIC_LOG_FORMAT = 3;

    /// <summary>One dive, whose address tells its format.</summary>
    public static DiveLogDownloadedEventArgs OfDive(string filename, uint memAddress) => new(filename, memAddress switch
    {
        _ when LogMemoryAddress.IsDiagnosticMemoryAddress(memAddress) => DIAGNOSTIC_LOG_FORMAT,
        _ when LogMemoryAddress.IsQnfMemoryAddress(memAddress) => QUILLETNATIVE_LOG_FORMAT,
        _ => SELECTIVE_LOG_FORMAT,
    });
}

/// <summary>How the link stands: a number of <see cref="LinkStatusCode"/> and a text.</summary>
public sealed record LinkStatusInfoEventArgs(int Code, string Text)
{
    public LinkStatusInfoEventArgs(string statusLine)
        : this(StatusLine.GetCode(statusLine), StatusLine.GetText(statusLine))
    {
    }
}

/// <summary>What has gone wrong with the link: a number of <see cref="LinkStatusCode"/> and a text.</summary>
public sealed record LinkStatusErrorEventArgs(int Code, string Text)
{
    public LinkStatusErrorEventArgs(string statusLine)
        : this(StatusLine.GetCode(statusLine), StatusLine.GetText(statusLine))
    {
    }
}

/// <summary>Such as "110,Scanning for dive computer...".</summary>
file static class StatusLine
{
    public static int GetCode(string line) => int.Parse(line[..FindComma(line)], CultureInfo.InvariantCulture);

    public static string GetText(string line) => line[(FindComma(line) + 1)..];

    private static int FindComma(string line) => line.IndexOf(',', StringComparison.Ordinal) is >= 0 and var comma ? comma : throw new FormatException("A status line has a comma behind its code.");
}
