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
        // The copies below are complete: a journal of later changes would damage them, an older copy is litter.
        string[] added = [.. all.Except(databases.SelectMany(file => new[] { file + "-journal", file + CopySuffix }))];
        // An empty archive to which nothing is added cannot be committed.
        if (added.Length == 0) return;
        using var zip = new ZipFile(zipFilePathName);
        var copies = new List<string>();
        try
        {
            zip.BeginUpdate();
            foreach (var file in added)
            {
                var content = file;
                if (databases.Contains(file))
                {
                    copies.Add(content = file + CopySuffix);
                    CopyDatabase(file, content);
                }

                zip.Add(content, Path.GetFileName(file));
            }

            zip.CommitUpdate();
        }
        finally
        {
            copies.ForEach(FileUtil.Discard);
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

    private static void CopyDatabase(string source, string target)
    {
        try
        {
            DatabaseFile.Copy(source, target);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            // The archive may be on its way to support, which needs the damaged file as it is.
            PatientFile.Copy(source, target);
        }
    }
}
