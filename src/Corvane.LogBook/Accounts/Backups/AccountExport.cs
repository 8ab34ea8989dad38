using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>Copies of an account that the diver keeps elsewhere, or sends to support.</summary>
public static class AccountExport
{
    private const string SystemInfoFile = "systeminfo.txt";

    /// <summary>All files of the account in one archive, for the diver to save.</summary>
    public static Task BackupAccount(UserAccount account) => BackupAccountByPath(account.Config.DataPath, "file/save", []);

    /// <summary>The same for an account that the diver chooses.</summary>
    public static async Task ShowAccountBackup(UserAccounts userAccounts)
    {
        if (await ProfileDialogues.ShowAccountSelectionDialogue([.. userAccounts.KnownAccounts.Values]) is { } account) await BackupAccount(account);
    }

    /// <summary>The same with a description of the machine: for support.</summary>
    public static Task BackupAccountForSupport(UserAccount account) => HandOver(
        async target =>
        {
            await CreateLocalSystemInfo(account);
            return CreateAccountBackupZipFileFromPath(account.Config.DataPath, [], target);
        },
        "file/save",
        "zip");

    /// <param name="extraFiles">Go into the archive too.</param>
    public static Task BackupAccountByPath(string folder, string title, IReadOnlyList<string> extraFiles)
        => HandOver(target => Task.FromResult(CreateAccountBackupZipFileFromPath(folder, extraFiles, target)), title, "zip");

    /// <summary>The account's log book as a single file, which another installation can import.</summary>
    /// <param name="export">Writes it to a path.</param>
    internal static Task ExportDatabase(UserAccount account, Func<string, Task> export) => HandOver(
        async target =>
        {
            var name = SafeFileName.FromText($"Corvane Cloud ({account.Username}) {MachinePorts.Clock.GetLocalNow().DateTime.ToFileSafeDate()}.db");
            var copy = target.File(name);
            await export(copy);
            return copy;
        },
        "file/save",
        "db");

    /// <summary>Puts the files that lie directly in the folder into an archive, and answers its path.</summary>
    private static string CreateAccountBackupZipFileFromPath(string folder, IReadOnlyList<string> extraFiles, ScratchFolder target)
    {
        var path = target.File($"{Path.GetFileName(folder)}_{MachinePorts.Clock.GetLocalNow().DateTime.ToFileSafeDate()}.zip");
        ZipUtil.AddFilesToZip([.. Directory.GetFiles(folder).Where(file => Path.GetExtension(file) != ".zip"), .. extraFiles], path);
        return path;
    }

    private static Task CreateLocalSystemInfo(UserAccount account) => File.WriteAllTextAsync(
        Path.Combine(account.Config.DataPath, SystemInfoFile),
        string.Join(Environment.NewLine, EmailUtil.GetContactUsAdditionaInformation(), "", EmailUtil.GetSystemInfoPropertiesJson()));

    /// <summary>Makes the file and asks where the diver wants it. What was made goes in any case.</summary>
    private static async Task HandOver(Func<ScratchFolder, Task<string>> make, string title, string extension)
    {
        ScratchFolder? scratch = null;
        try
        {
            string file;
            using (MachinePorts.Dialogs.ShowProgress("common/please_wait", "profile/exporting", canCancel: false)) file = await Task.Run(() => make(scratch = new()));
            await CommonFileController.SaveFile(file, title, extension, "file/log_books");
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or SqliteException)
        {
            await CommonFileDialogues.ShowWithLocation(WriteObstacle.Describe(ex), "file/export_unsuccessful", AlertIcon.Error, path: null);
        }
        finally
        {
            await Task.Run(() => scratch?.Dispose());
        }
    }
}
