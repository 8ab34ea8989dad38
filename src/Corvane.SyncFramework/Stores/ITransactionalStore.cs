namespace Corvane.SyncFramework;

/// <summary>A store whose work can be done as a whole or not at all.</summary>
public interface ITransactionalStore : IOrreryStore
{
    /// <summary>Nobody else changes a record between what the work reads and what it writes, in the store that it is given.</summary>
    Task RunInTransaction(Func<IOrreryStore, Task> work);
}
