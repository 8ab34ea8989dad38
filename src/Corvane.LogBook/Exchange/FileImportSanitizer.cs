using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Brings another log book's file into the form that an import reads. It works on a copy: the diver's file stays as it is.</summary>
internal static class FileImportSanitizer
{
    /// <summary>Copies "dives.db" to "dives_import.db" beside it, over an older copy, and answers the copy's path.</summary>
    public static string CopyFileForSanitizing(string filePath)
    {
        var name = Path.GetFileName(filePath);
        var copyName = name.Replace(".db", "_import.db", StringComparison.Ordinal);
        var copy = Path.Combine(Path.GetDirectoryName(filePath)!, copyName == name ? name + "_import.db" : copyName);
        DatabaseFile.Copy(filePath, copy);
        return copy;
    }

    public static async Task SanitizeCorvaneCloudDB(string importFilePath, CancellationToken cancellation)
    {
        using var copy = new DataService(importFilePath);
        copy.Connection.Cancellation = cancellation;
        var report = await copy.UpdateDbToMinVersionAsync();
        if (report.Code != DataServicePatcher.CODE_SUCCESS) throw new InvalidDataException(report.Message, report.Exception);
    }

    public static void RemoveFileIfExisting(string filePath) => File.Delete(filePath);
}
