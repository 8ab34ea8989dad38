using Microsoft.Data.Sqlite;

namespace Corvane.Foundation;

/// <summary>A database as a file, copied whole.</summary>
public static class DatabaseFile
{
    /// <summary>
    /// Copies a database that others may be using, and replaces the target. SQLite does it, because bytes read while
    /// somebody writes would be half of one state and half of another.
    /// </summary>
    public static void Copy(string source, string target) => WholeFile.Replace(target, beside =>
    {
        using var from = new DatabaseConnection(source, SqliteOpenMode.ReadWrite);
        from.BackUpTo(beside);
    });
}
