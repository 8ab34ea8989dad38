/*
 * Covers what the diver reads when the log book cannot start because a file or the data folder is
 * unusable. Each test lets `Run` fail with an `IOException`, hands that to `StartNotice.TryAgain`
 * and reads the dialog. The returned task gives true when a repeated start succeeds and false when
 * the notice is closed. `TryAgain` is static and is not given `_notice`, yet its dialog appears
 * there, so the notice has to exist beforehand.
 */
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;
using Corvane.App.Start;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public sealed class StartNoticeTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly LogBookStart _logBook = new();
    private readonly StartNotice _notice = new();

    public StartNoticeTests() => PersistentData.Folder = _folder.Path;

    public void Dispose()
    {
        // The notice and the log book end first and the folder goes last, when nothing should need
        // its files any more.
        _notice.Close();
        _logBook.Dispose();
        Preferences.Open(null);
        PersistentData.Folder = null;
        _log.Dispose();
        _folder.Dispose();
    }

    /// <summary>Each is held from before the start.</summary>
    [AvaloniaTheory]
    [InlineData("preferences.txt")]
    [InlineData("users", "active_account")]
    [InlineData("users", "user_ines@example.org.json")]
    [InlineData("secret.key")]
    public async Task A_file_that_another_program_holds_is_named_and_the_start_goes_on_when_it_is_free(params string[] file)
    {
        // These steps fill the folder so that each file named in the rows exists with content;
        // reading `content` would fail otherwise.
        var config = UserAccountsPersistence.CreateNewUser("ines@example.org", "Ines", "ines@example.org");
        config.AuthWebToken = "token";
        UserAccountsPersistence.SetActiveAccount(config.AccountName, notify: false);
        await File.WriteAllTextAsync(_folder.File("preferences.txt"), "int\tseen\t7\n");
        // Under another name the folder is one that this process has not read yet.
        TemporaryFolder.Link(_folder.File("restarted"), _folder.Path);
        PersistentData.Folder = _folder.File("restarted");
        var content = await File.ReadAllBytesAsync(_folder.File(file));
        Task<bool> start;
        // `FileShare.None` makes every other attempt to open the file fail. The block has to end
        // before Enter is pressed, or the repeated start would meet the same obstacle.
        using (new FileStream(_folder.File(file), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            var obstacle = await Assert.ThrowsAsync<IOException>(_logBook.Run);
            start = StartNotice.TryAgain(_logBook, obstacle);
            Assert.Contains(file[^1], ReadDialog(), StringComparison.Ordinal);
        }

        // The failed start must not have replaced the file it could not read with a fresh one.
        Assert.Equal(content, await File.ReadAllBytesAsync(_folder.File(file)));
        _notice.KeyPress(Key.Enter, RawInputModifiers.None, PhysicalKey.None, null);
        Assert.True(await start);
        // Account, token and preference come from different files, so a file taken for empty
        // during the failed start would show up here.
        Assert.Equal(("ines@example.org", "token", 7), (_logBook.LastActiveUser?.Username, _logBook.LastActiveUser?.Config.AuthWebToken, Preferences.GetInt("seen")));
    }

    [AvaloniaFact]
    public async Task Without_a_data_folder_the_diver_reads_where_it_should_be()
    {
        // A file in the folder's place keeps the folder from being created.
        await File.WriteAllTextAsync(_folder.File("taken"), "");
        PersistentData.Folder = _folder.File("taken");
        var obstacle = await Assert.ThrowsAsync<IOException>(_logBook.Run);
        var start = StartNotice.TryAgain(_logBook, obstacle);
        Assert.Contains(PersistentData.Folder, ReadDialog(), StringComparison.Ordinal);
        _notice.Close();
        Assert.False(await start);
    }

    private string ReadDialog()
    {
        // Its text is there once it has been laid out.
        Dispatcher.UIThread.RunJobs();
        var dialog = Assert.Single(((DialogHost)_notice.Content!).Children);
        Dispatcher.UIThread.RunJobs();
        // Text composed of inlines is read from them, and `Text` serves the blocks that have none.
        return string.Concat(dialog.GetVisualDescendants().OfType<TextBlock>().Select(text => text.Inlines?.Text ?? text.Text));
    }
}
