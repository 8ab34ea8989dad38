using System.Diagnostics.CodeAnalysis;

namespace Corvane.Foundation;

/// <summary>The folder that holds all that this installation keeps. The application sets it when it starts.</summary>
public static class PersistentData
{
    private static string? _folder;

    /// <summary>Until it is set, a new temporary folder, so that tests leave the diver's own data alone.</summary>
    [AllowNull]
    public static string Folder
    {
        get => _folder ??= MakeTemporaryFolder();
        set => _folder = value;
    }

    /// <summary>The place where the system wants a program to keep a user's data.</summary>
    public static string UsualFolder => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Corvane");

    /// <summary>
    /// Keeps other users of the machine out of the dives, where the system's own rules don't. A folder that the diver has made
    /// and named keeps the rights that they gave it.
    /// </summary>
    public static void KeepOthersOut()
    {
        if (OperatingSystem.IsWindows()) return;
        const UnixFileMode own = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
        try
        {
            if (!Directory.Exists(Folder)) Directory.CreateDirectory(Folder, own);
            else if (Folder == UsualFolder) File.SetUnixFileMode(Folder, own);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Others may read the dives in {Folder}: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Fails when the folder cannot be made or takes no files: whatever the diver did would be lost.</summary>
    public static void MakeSureItCanBeWritten()
    {
        try
        {
            Directory.CreateDirectory(Folder);
            File.Create(Path.Combine(Folder, Guid.NewGuid().ToString("N")), 1, FileOptions.DeleteOnClose).Dispose();
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            throw new IOException(LocalizeHelper.Format("support/f_folder_takes_nothing_0", Folder), ex);
        }
    }

    /// <summary>The folder is deleted when the program ends.</summary>
    private static string MakeTemporaryFolder()
    {
        var folder = Directory.CreateTempSubdirectory("corvane-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            try
            {
                Directory.Delete(folder, recursive: true);
            }
            catch (IOException)
            {
                // A file is still open, or the folder has gone already. The system clears such folders itself.
            }
        };
        return folder;
    }
}
