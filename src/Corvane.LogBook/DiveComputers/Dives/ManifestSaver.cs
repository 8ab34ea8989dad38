using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Keeps the lists of dives of the dive computers, a file each in the account's folder: bare records, the newest first.</summary>
/// <remarks>For the main thread.</remarks>
public static class ManifestSaver
{
    private const string Extension = ".cvman";

    private static readonly SemaphoreSlim Turn = new(1, 1);

    /// <summary>Writes the dive computer's list. One that cannot be written is read from the dive computer again.</summary>
    public static Task WriteManifestFile(DCDeviceAgent agent) => WriteManifestFile(agent.Session, agent.CachedLinkedDevice.DeviceName, agent.SerialNumber, agent.ManifestCache);

    /// <param name="records">All of them. From the newest here the next list goes on.</param>
    public static async Task WriteManifestFile(AccountSession session, string? modelName, uint serialNumber, IReadOnlyList<ManifestRecord> records)
    {
        await Turn.WaitAsync();
        try
        {
            // As it is now: another change may have come while this one waited.
            byte[] content = [.. records.SelectMany(record => record.RawBytes)];
            var path = GetPath(session, modelName, serialNumber);
            await session.Run(_ => Task.Run(() => WholeFile.Write(path, content), CancellationToken.None));
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The list of dives was not written: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
        finally
        {
            Turn.Release();
        }
    }

    /// <summary>Empty when there is no file, or it cannot be read: the dive computer then tells all again.</summary>
    internal static IReadOnlyList<ManifestRecord> ReadManifestFile(DCDeviceAgent agent)
    {
        try
        {
            var path = GetPath(agent.Session, agent.CachedLinkedDevice.DeviceName, agent.SerialNumber);
            return PatientFile.ReadBytes(path).ValueOrDefault is { } content ? ManifestParser.GetManifestRecords(content, ManifestRecord.MANIFEST_RECORD_SIZE_BYTES).ManifestRecords : [];
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The list of dives cannot be read: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return [];
        }
    }

    private static string GetPath(AccountSession session, string? modelName, uint serialNumber)
        => Path.Combine(session.Account.Config.DataPath, SafeFileName.FromText($"{modelName}[{serialNumber:X2}]{Extension}"));
}
