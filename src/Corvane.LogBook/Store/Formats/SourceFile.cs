namespace Corvane.LogBook.Store;

/// <summary>Raw logs as files again, each with the bytes that it came with.</summary>
internal static class SourceFile
{
    /// <summary>The file's name begins with the dive's key, so that no two dives share one.</summary>
    public static (string Name, byte[] Content) Of(log_data logData)
    {
        var handler = LogDataDiscriminator.GetFormatHandler(logData.format) ?? throw new NotSupportedException($"There is no log format \"{logData.format}\".");
        var file = handler.ExtractLogDataForFile(logData);
        return ($"sf_{logData.log_id}_{file.SuggestedFileName}", file.DataFileBytes);
    }

    /// <summary>Writes the log into the folder, over what an earlier export has left there, and answers the file's path.</summary>
    public static string ExportLogData(log_data logData, string folder)
    {
        var (name, content) = Of(logData);
        var path = FileUtil.GetUnlockedPath(Path.Combine(folder, SafeFileName.FromText(name)));
        WholeFile.Write(path, content);
        return path;
    }
}
