using System.Collections.Immutable;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// The rows about dive computers in the open log book. They are read when its file is opened, and from then on in memory:
/// an import may hold the file for seconds. Changes are seen at once and written on worker threads, in their order.
/// </summary>
internal sealed class KnownDiveComputerTables
{
    private readonly SQLiteConnectionReference _reference;
    private readonly Lock _lock = new();
    private Contents _contents = Contents.None;
    private Task _written = Task.CompletedTask;

    /// <param name="reference">Opened later than this is made.</param>
    public KnownDiveComputerTables(SQLiteConnectionReference reference)
    {
        _reference = reference;
        reference.OnConnectionOpened += file =>
        {
            _contents = Read(file);
            if (!_contents.IsWhole) FoundHeld.Raise();
        };
    }

    /// <summary>Another program holds the file that is being opened, so that rows are missing until <see cref="ReadAgain"/>. Comes on any thread.</summary>
    public event Action? FoundHeld;

    /// <summary>What the diver chose for some dive computer is another thing now. Comes on any thread.</summary>
    public event Action? SettingsChanged;

    /// <summary>None while no log book is open.</summary>
    public Contents Rows => _contents is var contents && contents.File == _reference.Connection ? contents : Contents.None;

    /// <summary>After somebody else has changed the tables, as an import does. Waits while another program holds the file.</summary>
    public async Task ReadAgain()
    {
        while (_reference.Connection is { } file)
        {
            var (former, written) = (_contents, _written);
            await written.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            var read = await Task.Run(() => ReadUnlessClosed(file)).ConfigureAwait(false);
            // SQLite has waited a second already.
            if (read is not { IsWhole: true }) continue;
            if (Interlocked.CompareExchange(ref _contents, read, former) != former) continue;
            SettingsChanged.Raise();
            return;
        }
    }

    /// <summary>Ends when the change is in the file, which is that of the session. One that has ended takes none any more.</summary>
    public Task Change(AccountSession session, Func<Contents, Contents> change, Action<DatabaseConnection> write) => session.Run(_ =>
    {
        Task written;
        bool areNewSettings;
        lock (_lock)
        {
            var file = _reference.Connection ?? throw new InvalidOperationException("No log book is open.");
            var former = Rows;
            _contents = change(former) with { File = file };
            areNewSettings = _contents.Settings != former.Settings;
            written = _written = WriteAfter(_written, file, write);
        }

        if (areNewSettings) SettingsChanged.Raise();
        return written;
    });

    private static async Task WriteAfter(Task former, DatabaseConnection file, Action<DatabaseConnection> write)
    {
        await former.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        await DataService.Write(file, write).ConfigureAwait(false);
    }

    private static Contents? ReadUnlessClosed(DatabaseConnection file)
    {
        try
        {
            return Read(file);
        }
        catch (ObjectDisposedException)
        {
            return null;
        }
    }

    private static Contents Read(DatabaseConnection file)
    {
        var isWhole = true;
        var computers = Read<StoredDiveComputer>(file, nameof(StoredDiveComputer.JsonData), row => row.SerialNumber, ref isWhole);
        var ids = Read<IdToDiveComputer>(file, nameof(IdToDiveComputer.DiveComputerConnectionId), row => row.SerialNumber, ref isWhole);
        var settings = Read<CustomDiveComputer>(file, nameof(CustomDiveComputer.JsonData), row => row.SerialNumber, ref isWhole);
        return new(file, computers, ids, settings) { IsWhole = isWhole };
    }

    /// <summary>Log books of earlier versions get these tables, empty, only when they are brought up to date.</summary>
    private static ImmutableSortedDictionary<long, T> Read<T>(DatabaseConnection file, string column, Func<T, long> serialNumber, ref bool isWhole) where T : class
    {
        try
        {
            if (file.GetColumnNames(typeof(T).Name).Count > 0)
                return file.Query<T>($"select SerialNumber, Version, {column} from {typeof(T).Name}").ToImmutableSortedDictionary(serialNumber, row => row);
        }
        catch (SqliteException ex)
        {
            LogManager.Trace("SQLite Exception " + ex.Message, LogManager.LOGLEVEL.ERROR);
            isWhole &= !ex.IsInUse();
        }

        return ImmutableSortedDictionary<long, T>.Empty;
    }

    /// <summary>All rows by serial number. None of them changes.</summary>
    public sealed record Contents(
        DatabaseConnection? File,
        ImmutableSortedDictionary<long, StoredDiveComputer> Computers,
        ImmutableSortedDictionary<long, IdToDiveComputer> Ids,
        ImmutableSortedDictionary<long, CustomDiveComputer> Settings)
    {
        public static readonly Contents None = new(
            null,
            ImmutableSortedDictionary<long, StoredDiveComputer>.Empty,
            ImmutableSortedDictionary<long, IdToDiveComputer>.Empty,
            ImmutableSortedDictionary<long, CustomDiveComputer>.Empty);

        /// <summary>False when another program kept rows from being read.</summary>
        public bool IsWhole { get; init; } = true;

        public long? SerialNumberOf(string connectionId) => Ids.Values.FirstOrDefault(row => row.DiveComputerConnectionId == connectionId)?.SerialNumber;
    }
}
