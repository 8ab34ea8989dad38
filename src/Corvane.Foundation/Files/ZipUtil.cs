using ICSharpCode.SharpZipLib.Zip;
using Microsoft.Data.Sqlite;

namespace Corvane.Foundation;

/// <summary>Archives of a folder, among them those of an account whose databases are in use.</summary>
public static class ZipUtil
{
    /// <summary>An archive without entries is its end record alone.</summary>
    public static void CreateEmptyZipFile(string filePath) => File.WriteAllBytes(filePath, [.. "PK\x05\x06"u8, .. new byte[18]]);

    /// <summary>Adds each file under its name alone; of two that share a name the later one stays.</summary>
    public static void AddFilesToZip(IEnumerable<string> files, string zipFilePathName)
    {
        if (!File.Exists(zipFilePathName)) CreateEmptyZipFile(zipFilePathName);
        string[] all = [.. files];
        using var copies = new ScratchFolder();
        foreach (var database in all.Where(IsDatabase)) Copy(database, copies.File(Path.GetFileName(database)));
        string[] added = [.. all.Where(file => !IsDatabase(DatabaseFile.GetDatabase(file))), .. Directory.GetFiles(copies.Path)];
        // An empty archive to which nothing is added cannot be committed.
        if (added.Length == 0) return;
        using var zip = new ZipFile(zipFilePathName);
        zip.BeginUpdate();
        foreach (var file in added) zip.Add(file, Path.GetFileName(file));
        zip.CommitUpdate();
    }

    /// <summary>Archives the files that lie directly in the folder and returns the archive's path.</summary>
    public static string CreateZipFileFromFolder(string sourceFolder, string fileName, string saveFolder)
    {
        var path = Path.Combine(saveFolder, fileName);
        PatientFile.Delete(path);
        AddFilesToZip(Directory.GetFiles(sourceFolder), path);
        return path;
    }

    private static bool IsDatabase(string file) => Path.GetExtension(file) == ".db";

    private static void Copy(string database, string copy)
    {
        try
        {
            DatabaseFile.Copy(database, copy);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            // The archive may be on its way to support, which needs the damaged file as it is.
            DatabaseFile.CopyAsItIs(database, copy);
        }
    }
}
