namespace Corvane.Foundation;

/// <summary>The newest 10,000 entries of the application's log, for whoever has to find out what went wrong. Takes them from any thread.</summary>
public static class ConsoleHost
{
    public const int MostEntries = 10_000;

    private static readonly Queue<string> Entries = new();

    /// <summary>Hears every new entry, on the thread that wrote it.</summary>
    public static event Action<string>? EntryAdded;

    /// <summary>Keeps every entry from now on. The log still goes where it went before, too.</summary>
    public static void Start()
    {
        var former = LogManager.Sink;
        LogManager.Sink = (level, entry) =>
        {
            former(level, entry);
            Add(entry);
        };
    }

    /// <summary>Oldest first.</summary>
    public static IReadOnlyList<string> GetEntries()
    {
        lock (Entries) return [.. Entries];
    }

    /// <summary>The log as support reads it, with three line breaks behind each entry.</summary>
    /// <param name="newest">How many of the newest entries to take at most.</param>
    public static string GetText(int newest = MostEntries)
        => string.Concat(GetEntries().TakeLast(newest).Select(entry => entry + string.Concat(Enumerable.Repeat(Environment.NewLine, 3))));

    private static void Add(string entry)
    {
        lock (Entries)
        {
            Entries.Enqueue(entry);
            if (Entries.Count > MostEntries) Entries.Dequeue();
        }

        EntryAdded.Raise(entry);
    }
}
