namespace Corvane.Foundation;

/// <summary>A file that one program at a time keeps locked. The system frees it when that program ends, however it ends.</summary>
public static class LockFile
{
    private const int SharingViolation = unchecked((int)0x80070020);

    /// <summary>The codes of Windows, Linux and macOS for a file that somebody else has locked.</summary>
    private static readonly int[] Locked = [SharingViolation, 11, 35];

    /// <summary>Whether the failure says that somebody else has locked the file.</summary>
    public static bool IsLocked(Exception ex) => ex is IOException && Locked.Contains(ex.HResult);

    /// <summary>The failure that tells the diver that the file is in use.</summary>
    public static IOException InUse(string path) => new(LocalizeHelper.Format("file/f_in_use_0", DisplayText.OneLine(Path.GetFileName(path))), SharingViolation);

    /// <summary>False when another program holds the lock. True where no lock file can be made, so that work goes on.</summary>
    /// <param name="path">The lock file. Its folder need not be there yet.</param>
    /// <param name="taken">Holds the lock until it is disposed of.</param>
    /// <param name="options">With <see cref="FileOptions.DeleteOnClose"/> the file goes with the lock.</param>
    public static bool TryTake(string path, out FileStream? taken, FileOptions options = FileOptions.None)
    {
        taken = null;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            taken = new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None, 1, options);
            return true;
        }
        catch (IOException ex) when (IsLocked(ex))
        {
            return false;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Nobody will notice that this is in use: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return true;
        }
    }
}
