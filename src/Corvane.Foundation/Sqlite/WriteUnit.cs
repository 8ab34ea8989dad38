namespace Corvane.Foundation;

/// <summary>
/// A transaction, or a part of one that can be undone by itself. Until it ends, all that its flow reads and writes in
/// the file belongs to it. What is not committed by then is undone.
/// </summary>
public sealed class WriteUnit : IDisposable
{
    private readonly DatabaseConnection _connection;
    private readonly DatabaseHandle _handle;
    private readonly int _depth;

    /// <summary>Takes over the caller's turn in <paramref name="outer"/>, or at the file when there is none.</summary>
    internal WriteUnit(DatabaseConnection connection, WriteUnit? outer)
    {
        _connection = connection;
        _depth = outer is null ? 0 : outer._depth + 1;
        Outer = outer;
        _handle = outer?._handle ?? connection.Borrow(toWrite: true);
        try
        {
            // The write lock at once: when another program writes, the unit fails before its work and not after it.
            if (outer is null) _handle.ForWriting().Execute("begin immediate");
            else outer.Run($"savepoint unit{_depth}", statement => statement.Execute());
        }
        catch
        {
            if (outer is null) connection.GiveBack(_handle);
            throw;
        }
    }

    internal WriteUnit? Outer { get; }

    /// <summary>The line in which all that write within this unit wait for their turn.</summary>
    internal SemaphoreSlim Line { get; } = new(1, 1);

    internal bool OnMainThread { get; } = MachinePorts.MainLoop.IsMainThread;

    internal bool HasEnded { get; private set; }

    public void Commit()
    {
        ObjectDisposedException.ThrowIf(HasEnded, this);
        End(() =>
        {
            try
            {
                if (Outer is null) _connection.Gate.Commit(() => _handle.Execute("commit"));
                else _handle.Execute($"release unit{_depth}");
            }
            catch
            {
                Undo();
                throw;
            }
        });
    }

    public void Dispose()
    {
        if (!HasEnded) End(Undo);
    }

    /// <summary>After some errors, a full disk for one, SQLite ends the transaction by itself. Later statements would then be committed one by one.</summary>
    internal T Run<T>(string sql, Func<PreparedStatement, T> use) => _handle.InTransaction
        ? _handle.Run(sql, use)
        : throw new InvalidOperationException("The transaction has ended after an earlier error.");

    private void Undo()
    {
        if (!_handle.InTransaction) return;
        if (Outer is null)
        {
            _handle.Execute("rollback");
        }
        else
        {
            _handle.Execute($"rollback to unit{_depth}");
            _handle.Execute($"release unit{_depth}");
        }
    }

    private void End(Action last)
    {
        // A task that the unit started may still be writing.
        DatabaseGate.Wait(Line);
        try
        {
            last();
        }
        finally
        {
            HasEnded = true;
            Line.Release();
            if (Outer is null) _connection.GiveBack(_handle);
            _connection.Gate.GiveTurn(Outer);
        }
    }
}
