using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>A log book cannot be opened because its file is damaged, and not because of the disk or another program.</summary>
/// <param name="code">One of those of <see cref="DataServicePatcher"/>.</param>
internal sealed class DamagedLogBookException(int code, Exception inner) : IOException(inner.Message, inner)
{
    /// <summary>Nobody but the diver decides about a file with a journal that cannot be put back: another program may have left it so.</summary>
    private bool IsForDiver => code == DataServicePatcher.CODE_DB_JOURNAL_LOCKED;

    /// <summary>The file can never be opened as it is.</summary>
    public static bool IsCertain(Exception ex) => ex is DamagedLogBookException { IsForDiver: false } || (ex is SqliteException error && error.IsDamage());
}
