using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// A copy of another log book's file, which is brought into the form that an import reads, so that the diver's file stays as it
/// is. Disposing deletes the copy.
/// </summary>
internal sealed class FileImportSanitizer : IDisposable
{
    /// <summary>Holds the copy when nothing can be written beside the file.</summary>
    private string? _temporaryFolder;

    /// <summary>Copies the file.</summary>
    public FileImportSanitizer(string filePath)
    {
        CopyPath = FindPlace(filePath);
        try
        {
            DatabaseFile.Copy(filePath, CopyPath);
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    public string CopyPath { get; }

    public async Task SanitizeCorvaneCloudDB(CancellationToken cancellation)
    {
        using var copy = new DataService(CopyPath);
        copy.Connection.Cancellation = cancellation;
        var report = await copy.UpdateDbToMinVersionAsync();
        if (report.Code != DataServicePatcher.CODE_SUCCESS) throw new InvalidDataException(report.Message, report.Exception);
    }

    public void Dispose()
    {
        DatabaseFile.Delete(CopyPath);
        if (_temporaryFolder is not null) PatientFile.Delete(_temporaryFolder);
    }

    /// <summary>The path for the copy: beside "dives.db" it is "dives_import.db", or the next name that is free.</summary>
    private string FindPlace(string filePath)
    {
        var stem = Path.Combine(Path.GetDirectoryName(filePath)!, Path.GetFileNameWithoutExtension(filePath) + "_import");
        var place = stem + ".db";
        for (var number = 2; Path.Exists(place); number++) place = $"{stem} ({number}).db";
        try
        {
            File.Create(place).Dispose();
            return place;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            _temporaryFolder = Directory.CreateTempSubdirectory("corvane-").FullName;
            return Path.Combine(_temporaryFolder, "import.db");
        }
    }
}
