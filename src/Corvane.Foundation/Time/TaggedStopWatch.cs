using System.Diagnostics;

namespace Corvane.Foundation;

/// <summary>Times one task for the log.</summary>
public sealed class TaggedStopWatch(string tag) : Stopwatch
{
    public string Tag { get; set; } = tag;

    /// <summary>Starts the stopwatch, always from zero.</summary>
    public new void Start() => Restart();

    public string FormattedElapsed(string prefix = "", string suffix = "", bool printTag = true)
        => StopWatchTools.FormattedElapsed(Elapsed, printTag ? Tag : "", prefix, suffix);
}
