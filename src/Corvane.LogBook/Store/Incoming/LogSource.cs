namespace Corvane.LogBook.Store;

/// <summary>A file, or whatever else dives come from, while it is being read. One thread at a time takes the next log out of it.</summary>
internal sealed class LogSource(int index, Func<IEnumerable<DeliveredLog>> read) : IDisposable
{
    private IEnumerator<DeliveredLog>? _logs;

    public int Index => index;

    public int LogsRead { get; private set; }

    /// <summary>None at the end.</summary>
    public DeliveredLog? ReadNext()
    {
        _logs ??= read().GetEnumerator();
        if (!_logs.MoveNext()) return null;
        LogsRead++;
        return _logs.Current;
    }

    public void Dispose() => _logs?.Dispose();
}
