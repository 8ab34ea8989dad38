using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Takes in the dives with which another application has started this one: an archive of their logs.</summary>
public sealed class AndroidDiveLogImporter(ProfileController profileController)
{
    private Uri? _imported;

    private static string Folder => Path.Combine(PersistentData.Folder, "imports");

    /// <summary>Imports the archive once, into the log book that is opened first.</summary>
    public async Task ImportDives(ILocalCache localCache)
    {
        var data = AndroidIntentReciever.GetIntent()?.GetData();
        Trace($"Survived getting Uri, is it null however {data is null}");
        if (data is null || data == _imported || profileController.Session is not { } session) return;
        _imported = data;
        var count = 0;
        await session.Run(async cancellation =>
        {
            try
            {
                if (!await Task.Run(() => Unpack(data), cancellation)) return;
                var files = Directory.GetFiles(Folder, "*." + DiveLogFileExtensionConstants.SELECTIVE_LOG_EXTENSION);
                var import = await localCache.UpsertLogDataAsync(files, ImportDiveUtil.ReadCvLogFile, DiveOrigin.File, cancellation);
                foreach (var (path, error) in import.Failures) Trace($"{Path.GetFileName(path)} was not imported: {error.Message}");
                count = import.Ids.Count;
            }
            finally
            {
                PatientFile.Delete(Folder);
            }
        });
        Trace($"Got {count} dives from the import");
        if (count > 0) await DiveComputerDialogues.ShowSuccessfullyImportedDives(count);
    }

    private static bool Unpack(Uri data)
    {
        var path = Path.Combine(Folder, "test.zip");
        try
        {
            Directory.CreateDirectory(Folder);
            using var source = MachinePorts.Intents.Open(data);
            using var archive = File.Create(path);
            source.CopyTo(archive);
        }
        catch (Exception ex)
        {
            Trace("Reading file failed with " + ex.Message);
            return false;
        }

        Trace("Finished writing information to file");
        return FileUtil.DecompressZipFile(Folder, path);
    }

    private static void Trace(string line) => LogManager.Trace(line, LogManager.LOGLEVEL.DEBUG);
}
