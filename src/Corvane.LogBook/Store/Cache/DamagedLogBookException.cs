using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>A log book cannot be opened because its file is damaged, and not because of the disk or another program.</summary>
internal sealed class DamagedLogBookException(Exception inner) : IOException(inner.Message, inner)
{
    /// <summary>The file can never be opened as it is.</summary>
    public static bool IsCertain(Exception ex) => ex is DamagedLogBookException || (ex is SqliteException error && error.IsDamage());
}
