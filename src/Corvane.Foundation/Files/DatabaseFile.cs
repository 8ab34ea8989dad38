using Microsoft.Data.Sqlite;

namespace Corvane.Foundation;

/// <summary>
/// Copies, moves, replaces, deletes and compresses whole databases. Each is a file, and what SQLite keeps beside it: changes that
/// were cut short and are to be undone, or that are still to be taken in. Beside any other database these would ruin it.
/// </summary>
public static class DatabaseFile
{
    private static readonly string[] Companions = ["-journal", WriteAheadLog.Suffix, "-shm"];

    /// <summary>The files that belong to the database, as far as they are there. It need not be there itself.</summary>
    public static IReadOnlyList<string> FindCompanions(string database) => [.. Companions.Select(suffix => database + suffix).Where(File.Exists)];

    /// <summary>The database to which a file belongs that bears such a name; any other file itself.</summary>
    public static string GetDatabase(string path) => Array.Find(Companions, suffix => path.EndsWith(suffix, StringComparison.Ordinal)) is { } suffix ? path[..^suffix.Length] : path;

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

    /// <summary>
    /// Copies the bytes of a database that nobody uses, damaged or cut short as it may be, with all that belongs to it, and
    /// replaces the target. False when the disk could not read all of it: the copy has zeros there, and the source may still have more.
    /// </summary>
    public static bool CopyAsItIs(string source, string target)
    {
        var isWhole = true;
        TakeAsItIs(source, target, (from, to) => WholeFile.Write(to, file =>
        {
            using var read = new DamagedFile(from);
            foreach (var part in read.ReadParts()) file.Write(part.Span);
            isWhole &= !read.HasLostParts;
        }));
        return isWhole;
    }

    /// <summary>
    /// Has SQLite put into a database, or take back, what lies beside it. Only for a copy of a damaged one: what comes of it may be
    /// worse than before.
    /// </summary>
    public static void TakeInCompanions(string database)
    {
        using var handle = new DatabaseHandle(database, SqliteOpenMode.ReadWrite, () => false);
        handle.Run("SELECT count(*) FROM sqlite_schema", statement => statement.Step());
    }

    /// <summary>Moves such a database.</summary>
    public static void MoveAsItIs(string source, string target) => TakeAsItIs(source, target, PatientFile.Move);

    /// <summary>Deletes a database with all that belongs to it. Nothing of it need be there.</summary>
    public static void Delete(string path)
    {
        PatientFile.Delete(path);
        DeleteCompanions(path);
    }

    /// <summary>Puts a new database, made from the source, in the place of the target. When that fails, the target is as it was.</summary>
    public static Task ReplaceAsync(string target, DatabaseConnection source, Func<string, Task> writeTo) => source.IsOn(target)
        ? throw new IOException($"{target} cannot be written over itself.")
        : ReplaceAsync(target, writeTo);

    /// <summary>Puts a database made from nothing in the place of the target, which nobody may have open.</summary>
    public static Task ReplaceAsync(string target, Func<string, Task> writeTo) => WholeFile.ReplaceAsync(target, async beside =>
    {
        await writeTo(beside);
        DeleteCompanions(target);
    });

    /// <summary>Puts a compressed copy beside the database and answers its path. A copy of 2 GB or more isn't compressed.</summary>
    public static string CreateCompressedBackup(string databasePath)
    {
        using var scratch = new ScratchFolder();
        var copy = scratch.File(Path.GetFileName(databasePath));
        Copy(databasePath, copy);
        var length = new FileInfo(copy).Length;
        if (length > Array.MaxLength)
        {
            PatientFile.Move(copy, databasePath + ".backup");
            return databasePath + ".backup";
        }

        var backup = Path.ChangeExtension(databasePath, "gzip");
        using var content = PatientFile.OpenRead(copy);
        WholeFile.Write(backup, file => CompressedBlob.Write(file, (int)length, content.CopyTo));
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

    /// <summary>The database itself comes last: only with it there is one at the target.</summary>
    private static void TakeAsItIs(string source, string target, Action<string, string> take)
    {
        DeleteCompanions(target);
        foreach (var companion in FindCompanions(source)) take(companion, target + companion[source.Length..]);
        take(source, target);
    }

    private static void DeleteCompanions(string path)
    {
        foreach (var companion in FindCompanions(path)) PatientFile.Delete(companion);
    }
}
