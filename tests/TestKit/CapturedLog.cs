/*
 * Takes the place of LogManager.Sink when constructed and puts the former sink back on Dispose, so
 * nested captures must be disposed in reverse order; meanwhile the former sink gets nothing.
 */
namespace Corvane.TestKit;

/// <summary>Catches what is logged while it lives.</summary>
public sealed class CapturedLog : IDisposable
{
    private readonly Action<LogManager.LOGLEVEL, string> _former = LogManager.Sink;
    private readonly List<string> _lines = [];

    public CapturedLog() => LogManager.Sink = (_, line) =>
    {
        lock (_lines) _lines.Add(line);
    };

    public IReadOnlyList<string> Lines
    {
        get
        {
            lock (_lines) return [.. _lines];
        }
    }

    public void Dispose() => LogManager.Sink = _former;
}
