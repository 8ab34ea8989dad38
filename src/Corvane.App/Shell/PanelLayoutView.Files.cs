using Avalonia;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.App.Shell;

/// <summary>Each account keeps its own arrangement. The diver can have others as files.</summary>
public sealed partial class PanelLayoutView
{
    public const string IMPORT_LAST_SAVED_LAYOUT_KEY = "IMPORT_LAST_SAVED_LAYOUT_KEY";

    private static readonly string[] Extensions = [PanelLayoutFile.Extension];

    /// <summary>Where the open account keeps its files.</summary>
    private string? _folder;

    /// <summary>The folder of the open account, while its own arrangement can't be read yet.</summary>
    private string? _unread;

    private static string LastPath
        => Preferences.GetText(IMPORT_LAST_SAVED_LAYOUT_KEY) is { Length: > 0 } path ? path : Environment.GetFolderPath(Environment.SpecialFolder.MyDocuments);

    /// <summary>Keeps the arrangement with the account that is closed, and takes up that of the account that is opened.</summary>
    public void Follow(ProfileController profileController)
    {
        profileController.SessionChanged += Follow;
        Follow(profileController.Session);
    }

    /// <summary>Takes up the arrangement of the open account, or the initial one if it has none.</summary>
    public void LoadDefaultLayout()
    {
        if (_folder is { } folder)
        {
            try
            {
                Arrangement = PanelLayoutFile.ReadInAccount(folder, Keys);
                return;
            }
            catch (Exception ex) when (ex is FileNotFoundException or DirectoryNotFoundException)
            {
                // A new account has none yet.
            }
            catch (InvalidDataException ex)
            {
                TellUnreadable(ex);
            }
            catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
            {
                // Until the diver's own arrangement has been read, no other may be written over it.
                (_folder, _unread) = (null, folder);
                _ = LoadWhenFree(folder);
            }
        }

        Arrangement = PanelLayoutFile.ReadFirst(Keys);
    }

    /// <summary>Fails, and leaves the panels as they are, when the file is no layout or can't be read.</summary>
    public void LoadLayoutFromFile(string filePath) => Arrangement = PanelLayoutFile.Read(filePath, Keys);

    public void SaveLayoutToFile(string filePath)
    {
        PanelLayoutFile.Write(filePath, Arrangement);
        LogManager.Trace("Saved to " + filePath, LogManager.LOGLEVEL.GENERAL);
    }

    public void LoadCorvaneDesktopLayout() => LoadPreset("CorvaneDesktop");

    public void LoadCorvaneCloudLayout() => LoadPreset("CorvaneCloud");

    public void LoadCorvaneArdoLayout() => LoadPreset("Ardo");

    public void LoadFullscreenLayout() => LoadPreset("FullScreen");

    public async Task LoadLayoutFromFileBrowser()
    {
        var choice = await CVCFileBrowser.OpenFilePanelAsync(FileUtil.GetDirectoryPathOnly(LastPath), "layout/load_custom_layout", Extensions, "layout/layouts");
        LogManager.Trace($"Load: canceled = {choice.IsCanceled}", LogManager.LOGLEVEL.GENERAL);
        if (choice.IsCanceled) return;
        await Use(choice.Path, LoadLayoutFromFile);
        KeepWithAccount();
    }

    public async Task SaveCurrentLayoutWithFileBrowser()
    {
        var proposal = $"PanelLayout {MachinePorts.Clock.GetLocalNow().DateTime.ToFileSafeDate()}";
        var choice = await CVCFileBrowser.SaveFilePanelAsync("file/pick_file_location", Path.Combine(FileUtil.GetDirectoryPathOnly(LastPath), proposal), Extensions, "layout/layouts");
        if (!choice.IsCanceled) await Use(choice.Path, SaveLayoutToFile);
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        if (_dock.Layout is null) LoadDefaultLayout();
    }

    private static void TellUnreadable(Exception ex)
    {
        LogManager.Trace($"The panels stand as at first: {ex}", LogManager.LOGLEVEL.ERROR);
        MachinePorts.Toasts.Show(LocalizeHelper.Get("layout/not_readable"), ToastKind.Error);
    }

    /// <summary>Reads or writes the file that the diver chose, and remembers where the next file dialog is to begin.</summary>
    private static async Task Use(string path, Action<string> use)
    {
        Preferences.SetText(IMPORT_LAST_SAVED_LAYOUT_KEY, path);
        try
        {
            use(path);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
            var text = ex is InvalidDataException ? LocalizeHelper.Format("layout/f_not_a_layout_0", DisplayText.OneLine(Path.GetFileName(path))) : WriteObstacle.Describe(ex);
            await MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(text), "common/error", AlertIcon.Error));
        }
    }

    private void Follow(AccountSession? session)
    {
        KeepWithAccount();
        (_folder, _unread) = (session?.Account.Config.DataPath, null);
        if (_folder is not null) LoadDefaultLayout();
    }

    /// <summary>Tries again in the background, since another program may hold the file for a moment.</summary>
    private async Task LoadWhenFree(string folder)
    {
        try
        {
            string[] panels = [.. Keys];
            var arrangement = await Task.Run(() => PanelLayoutFile.ReadInAccount(folder, panels));
            // Another account may be open by now.
            if (_unread == folder) (_folder, _unread, Arrangement) = (folder, null, arrangement);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            TellUnreadable(ex);
        }
    }

    private void KeepWithAccount()
    {
        if (_folder is not null && _dock.Layout is not null) PanelLayoutFile.Keep(_folder, Arrangement);
    }

    private void LoadPreset(string name)
    {
        LoadLayoutFromFile(PanelLayoutFile.PathOfPreset(name));
        KeepWithAccount();
    }
}
