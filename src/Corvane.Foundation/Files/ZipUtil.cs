using ICSharpCode.SharpZipLib.Zip;
using Microsoft.Data.Sqlite;

namespace Corvane.Foundation;

/// <summary>Archives of a folder, among them those of an account whose databases are in use.</summary>
public static class ZipUtil
{
    private const string CopySuffix = ".temp";

    /// <summary>An archive without entries is its end record alone.</summary>
    public static void CreateEmptyZipFile(string filePath) => File.WriteAllBytes(filePath, [.. "PK\x05\x06"u8, .. new byte[18]]);

    /// <summary>Adds each file under its name alone; of two that share a name the later one stays.</summary>
    public static void AddFilesToZip(IEnumerable<string> files, string zipFilePathName)
    {
        if (!File.Exists(zipFilePathName)) CreateEmptyZipFile(zipFilePathName);
        string[] all = [.. files];
        string[] databases = [.. all.Where(IsDatabase)];
        var copies = new Dictionary<string, string>();
        try
        {
            foreach (var database in databases)
            {
                if (TryCopy(database, database + CopySuffix)) copies[database] = database + CopySuffix;
            }

            // These copies are complete: what belongs to the databases would damage them. An older copy is litter.
            string[] added = [.. all.Where(file => DatabaseFile.GetDatabase(file) is var database && (database == file || !copies.ContainsKey(database)))
                .Except(databases.Select(database => database + CopySuffix))];
            // An empty archive to which nothing is added cannot be committed.
            if (added.Length == 0) return;
            using var zip = new ZipFile(zipFilePathName);
            zip.BeginUpdate();
            foreach (var file in added) zip.Add(copies.GetValueOrDefault(file, file), Path.GetFileName(file));
            zip.CommitUpdate();
        }
        finally
        {
            foreach (var copy in copies.Values) FileUtil.Discard(copy);
        }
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

    /// <summary>False for a damaged database. The archive may be on its way to support, which needs that as it is.</summary>
    private static bool TryCopy(string database, string copy)
    {
        try
        {
            DatabaseFile.Copy(database, copy);
            return true;
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            return false;
        }
    }
}
