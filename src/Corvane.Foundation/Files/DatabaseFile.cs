using Microsoft.Data.Sqlite;

namespace Corvane.Foundation;

/// <summary>Copies, replaces and compresses whole database files.</summary>
public static class DatabaseFile
{
    /// <summary>
    /// Copies a database that others may be using, and replaces the target. SQLite does it, because bytes read while
    /// somebody writes would be half of one state and half of another.
    /// </summary>
    public static void Copy(string source, string target)
    {
        using var from = new DatabaseConnection(source, SqliteOpenMode.ReadWrite);
        ReplaceAsync(target, from, beside =>
        {
            from.BackUpTo(beside);
            return Task.CompletedTask;
        }).GetAwaiter().GetResult();
    }

    /// <summary>Puts a new database, made from the source, in the place of the target. When that fails, the target is as it was.</summary>
    public static Task ReplaceAsync(string target, DatabaseConnection source, Func<string, Task> writeTo) => source.IsOn(target)
        ? throw new IOException($"{target} cannot be written over itself.")
        : ReplaceAsync(target, writeTo);

    /// <summary>Puts a database made from nothing in the place of the target, which nobody may have open.</summary>
    public static Task ReplaceAsync(string target, Func<string, Task> writeTo) => WholeFile.ReplaceAsync(target, async beside =>
    {
        await writeTo(beside);
        // A journal that a crash has left belongs to the former file, and would be played back into this one.
        PatientFile.Delete(target + "-journal");
    });

    /// <summary>Puts a compressed copy beside the database and answers its path. A copy of 2 GB or more isn't compressed.</summary>
    public static string CreateCompressedBackup(string databasePath)
    {
        var copy = databasePath + ".backup";
        Copy(databasePath, copy);
        var length = new FileInfo(copy).Length;
        if (length > Array.MaxLength) return copy;

        var backup = Path.ChangeExtension(databasePath, "gzip");
        try
        {
            using var content = PatientFile.OpenRead(copy);
            WholeFile.Write(backup, file => CompressedBlob.Write(file, (int)length, content.CopyTo));
        }
        finally
        {
            FileUtil.Discard(copy);
        }

        return backup;
    }

    /// <summary>Unpacks the database from a compressed copy, beside that copy, and answers its path.</summary>
    public static string DecompressDatabase(string filePath)
    {
        var name = Path.GetFileName(filePath).Replace(".db", ".restored.db", StringComparison.Ordinal).Replace(".gzip", "", StringComparison.Ordinal);
        var path = Path.Combine(Path.GetDirectoryName(filePath) ?? "", name);
        WholeFile.Write(path, CompressedBlob.Unpack(PatientFile.ReadBytes(filePath).Value));
        return path;
    }
}
