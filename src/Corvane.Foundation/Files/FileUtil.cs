using System.Diagnostics.CodeAnalysis;
using ICSharpCode.SharpZipLib.Zip;

namespace Corvane.Foundation;

public static class FileUtil
{
    public const string IMPORT_LAST_SAVED_KEY = "ImportLastSavedPath";

    /// <summary>What ships beside the program: each project's own "Resources" folder, copied by its build.</summary>
    public static string ShippedFolder { get; } = Path.Combine(AppContext.BaseDirectory, "Resources");

    /// <summary>The folder from which files were last imported, or the empty text.</summary>
    public static string LastSavedPath
        => GetDirectoryPathOnly(Preferences.GetText(IMPORT_LAST_SAVED_KEY) is { Length: > 0 } stored ? stored : LegacyDesktop.GetCvlogdataDirectory() ?? "");

    public static void SetLastSavedPath(string path) => Preferences.SetText(IMPORT_LAST_SAVED_KEY, GetDirectoryPathOnly(path));

    /// <summary>The folder that holds the file. A folder is answered as it is, even with a dot in its name.</summary>
    public static string GetDirectoryPathOnly(string path)
        => Path.HasExtension(path) && !Directory.Exists(path)
            ? Path.GetDirectoryName(path) ?? path
            : Path.TrimEndingDirectorySeparator(path);

    /// <summary>
    /// Whether a file that is there has no content. So it is with pipes and devices, too, from which a reader may wait for ever.
    /// </summary>
    public static bool IsEmpty(string path) => Find(path) is { Exists: true, Length: 0 };

    /// <summary>The file that a link leads to: the link has a length and times of its own.</summary>
    public static FileInfo Find(string path)
    {
        var file = new FileInfo(path);
        return file.Exists && file.ResolveLinkTarget(returnFinalTarget: true) is FileInfo target ? target : file;
    }

    /// <summary>Whether another program keeps the file for itself, or it isn't there.</summary>
    public static bool IsFileLocked(string path)
    {
        try
        {
            File.Open(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None).Dispose();
            return false;
        }
        catch (IOException)
        {
            return true;
        }
    }

    /// <summary>Whether another program keeps a file that is there for itself.</summary>
    public static bool IsInUse(string path)
    {
        try
        {
            return File.Exists(path) && IsFileLocked(path);
        }
        catch (UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>The path, with a number where there is a file that cannot be replaced: "dive.csv", "dive_0.csv", "dive_1.csv".</summary>
    public static string GetUnlockedPath(string path)
    {
        var (free, extension) = (path, Path.GetExtension(path));
        for (var number = 0; !CanBeReplaced(free); number++) free = $"{path[..^extension.Length]}_{number}{extension}";
        return free;
    }

    /// <summary>Deletes a file that nobody needs any more. When that can't be done, it stays.</summary>
    public static void Discard(string path)
    {
        try
        {
            PatientFile.Delete(path);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"{path} could not be deleted: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Reads a text that ships with the program, such as "firmware/FirmwareData.json".</summary>
    public static bool LoadStringResource(string assetPath, [NotNullWhen(true)] out string? data)
    {
        var path = Path.Combine(ShippedFolder, assetPath);
        data = PatientFile.ReadText(path).ValueOrDefault;
        if (data is null) LogManager.Trace("Failed to load resource " + assetPath, LogManager.LOGLEVEL.ERROR);
        return data is not null;
    }

    public static void WriteDataToNewDirectory(string directoryPath, string savePath, byte[] bytes)
    {
        Directory.CreateDirectory(directoryPath);
        File.WriteAllBytes(savePath, bytes);
    }

    /// <summary>Unpacks every file of the archive right into the folder, whatever folders the archive has; false on any failure.</summary>
    public static bool DecompressZipFile(string targetFilePath, string sourceFilePath)
    {
        try
        {
            using var zip = new ZipFile(PatientFile.OpenRead(sourceFilePath));
            if (!zip.TestArchive(testData: true))
            {
                LogManager.Trace("Zip file failed integrity check!", LogManager.LOGLEVEL.GENERAL);
                return false;
            }

            foreach (ZipEntry entry in zip)
            {
                if (!entry.IsFile || entry.Name.Contains("DS_Store", StringComparison.Ordinal)) continue;
                LogManager.Trace("Unpacking zip file entry: " + entry.Name, LogManager.LOGLEVEL.GENERAL);
                using var content = zip.GetInputStream(entry);
                using var file = File.Create(Path.Combine(targetFilePath, SafeFileName.FromPath(entry.Name)));
                content.CopyTo(file);
            }

            return true;
        }
        catch (Exception e)
        {
            LogManager.Trace("Zip file error! " + e.Message, LogManager.LOGLEVEL.GENERAL);
            return false;
        }
    }

    private static bool CanBeReplaced(string path)
    {
        try
        {
            return !Path.Exists(path) || !IsFileLocked(path);
        }
        catch (UnauthorizedAccessException)
        {
            return false;
        }
    }
}
