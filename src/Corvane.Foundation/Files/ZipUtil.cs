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
        string[] all = [.. files];
        using var copies = new ScratchFolder();
        foreach (var database in all.Where(IsDatabase)) Copy(database, copies.File(Path.GetFileName(database)));
        var added = all.Where(file => !IsDatabase(DatabaseFile.GetDatabase(file))).Concat(Directory.GetFiles(copies.Path))
            .GroupBy(file => Path.GetFileName(file)).ToDictionary(same => same.Key, same => same.Last());
        // Written in one go, and not opened again: a virus scanner takes a new archive as soon as it can.
        WholeFile.Write(zipFilePathName, archive =>
        {
            using var zip = new ZipOutputStream(archive) { IsStreamOwner = false };
            if (File.Exists(zipFilePathName))
            {
                using var former = new ZipFile(PatientFile.OpenRead(zipFilePathName));
                foreach (ZipEntry entry in former)
                    if (!added.ContainsKey(entry.Name)) Put(zip, entry.Name, entry.DateTime, former.GetInputStream(entry), entry.Size);
            }

            foreach (var (name, path) in added)
            {
                using var content = PatientFile.OpenRead(path);
                Put(zip, name, File.GetLastWriteTime(path), content, content.Length);
            }
        });
    }

    /// <summary>Archives the files that lie directly in the folder and returns the archive's path.</summary>
    public static string CreateZipFileFromFolder(string sourceFolder, string fileName, string saveFolder)
    {
        var path = Path.Combine(saveFolder, fileName);
        PatientFile.Delete(path);
        AddFilesToZip(Directory.GetFiles(sourceFolder), path);
        return path;
    }

    private static void Put(ZipOutputStream zip, string name, DateTime time, Stream content, long length)
    {
        // Not every program reads the longer numbers that a file of 4 GB needs.
        zip.UseZip64 = length > uint.MaxValue / 2 ? UseZip64.On : UseZip64.Off;
        zip.PutNextEntry(new(name) { DateTime = time, IsUnicodeText = true });
        content.CopyTo(zip);
        zip.CloseEntry();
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
