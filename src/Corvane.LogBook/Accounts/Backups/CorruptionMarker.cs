namespace Corvane.LogBook.Accounts;

/// <summary>The file beside a damaged log book that says so, also after the next start.</summary>
internal static class CorruptionMarker
{
    public const string FileName = "dbcorrupt.txt";

    public static bool Exists(string folder) => File.Exists(Path.Combine(folder, FileName));

    /// <summary>Writes what is wrong, or removes the file when nothing is. Answers whether that is news.</summary>
    public static bool Set(string folder, string? damage)
    {
        var wasDamaged = Exists(folder);
        try
        {
            if (damage is not null) WholeFile.WriteText(Path.Combine(folder, FileName), damage);
            else if (wasDamaged) PatientFile.Delete(Path.Combine(folder, FileName));
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Whether the log book in {folder} is damaged could not be noted: {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }

        return wasDamaged != damage is not null;
    }
}
