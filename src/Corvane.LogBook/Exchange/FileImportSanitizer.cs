using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// A copy of another log book's file, which is brought into the form that an import reads, so that the diver's file stays as it
/// is. Disposing deletes the copy.
/// </summary>
internal sealed class FileImportSanitizer : IDisposable
{
    private readonly ScratchFolder _scratch = new();

    /// <summary>Copies the file.</summary>
    public FileImportSanitizer(string filePath)
    {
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

    public string CopyPath => _scratch.File("import.db");

    public async Task SanitizeCorvaneCloudDB(CancellationToken cancellation)
    {
        using var copy = new DataService(CopyPath);
        copy.Connection.Cancellation = cancellation;
        // What they do is decided by the file, and may take for ever.
        foreach (var trigger in copy.Connection.QueryValues<string>("SELECT name FROM sqlite_schema WHERE type='trigger'"))
            copy.Connection.Execute($"DROP TRIGGER \"{trigger!.Replace("\"", "\"\"")}\"");
        var report = await copy.UpdateDbToMinVersionAsync();
        if (report.Code != DataServicePatcher.CODE_SUCCESS) throw new InvalidDataException(report.Message, report.Exception);
    }

    public void Dispose() => _scratch.Dispose();
}
