using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Support;
using Corvane.App.Tests.Accounts;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using Corvane.LogBook.Support;
using Corvane.TestKit;

namespace Corvane.App.Tests.Support;

public sealed class SupportToolsTests : IAsyncDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly MainWindow _window = new() { Width = 1280, Height = 720 };
    private readonly LocalCloud _cloud;
    private readonly LogBookStart _logBook;
    private readonly Main _main;

    public SupportToolsTests()
    {
        PersistentData.Folder = _folder.File("data");
        _cloud = new(_folder.File("cloud"));
        _logBook = new(_cloud.Deployment);
        _main = new Main(_window, _logBook);
        _window.Show();
    }

    public async ValueTask DisposeAsync()
    {
        var closed = new TaskCompletionSource();
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        await closed.Task;
        _main.Dispose();
        _cloud.Dispose();
        Preferences.Open(null);
        PersistentData.Folder = null;
        _folder.Dispose();
    }

    [AvaloniaFact]
    public async Task Whoever_may_use_the_tools_finds_them_in_the_menu_and_the_term_behind_a_text()
    {
        await _main.Start();
        Click("About");
        Assert.Null(Find("Support tools"));
        Click("About");
        File.WriteAllText(DeveloperMenu.UnlockFilePath, "");
        Click("About");
        Click("Support tools");

        Type("showspy");
        Click("File");
        var spy = _window.GetVisualDescendants().OfType<LocalizationSpyUi>().Single();
        Assert.Contains("Term: menu/file\nEnglish: File", spy.FindControl<SelectableTextBlock>("Facts")!.Text);
        Assert.Empty(_window.GetVisualDescendants().OfType<FileMenu>());
        Picture.Save(_window, "support-tools");

        // Closed, it leaves the window as it was.
        _window.Click(_window.GetVisualDescendants().OfType<ToolWindow>().Single().FindControl<Button>("Close")!);
        Click("File");
        Assert.NotEmpty(_window.GetVisualDescendants().OfType<FileMenu>());
    }

    [AvaloniaFact]
    public async Task The_cloud_can_grant_some_to_one_account()
    {
        var other = UserAccountsPersistence.CreateNewUser("other", "Other", email: null);
        var ines = AccountWindow.AddOnline(_cloud, "ines@example.org", "Nitrox32!");
        _cloud.RecordsOf(ines.IdentityId!).Put("status", ines.IdentityId!, new { id = ines.IdentityId, UserDevOptions = "[sharedb, savelogs]" });
        await _main.Start();
        for (var i = 0; i < 1000 && !_logBook.DeveloperMenu.IsVisible; i++) await Task.Delay(10);
        Click("About");
        Click("Support tools");
        var commands = _window.GetVisualDescendants().OfType<ScrollerFilter>().Single(list => list.Name == "Commands");
        Assert.Equal(["savelogs", "sharedb"], commands.Items.Cast<SelectViewContent>().Select(row => row.Label));

        var errors = new List<string>();
        _logBook.SyncFlow!.OnSyncFlowError += run => errors.Add(run.SyncV3Result.SyncFailReason.ToString());
        Type("simsyncerror");
        Assert.Empty(errors);
        File.WriteAllText(DeveloperMenu.UnlockFilePath, "");
        Type("simsyncerror");
        Assert.Equal(["Simulated Error (999)"], errors);
        File.Delete(DeveloperMenu.UnlockFilePath);

        Assert.True(await _logBook.ProfileController!.SetActiveAccount(other.AccountName));
        Assert.False(commands.IsAttachedToVisualTree());
        Click("About");
        Assert.Null(Find("Support tools"));
    }

    private TextBlock? Find(string text)
    {
        Dispatcher.UIThread.RunJobs();
        return _window.GetVisualDescendants().OfType<TextBlock>().FirstOrDefault(block => block.Text == text && block.IsEffectivelyVisible);
    }

    private void Type(string command)
    {
        _window.GetVisualDescendants().OfType<TextBox>().Single(box => box.Name == "Line").Focus();
        _window.KeyTextInput(command);
        _window.Press(Key.Enter);
    }

    private void Click(string text) => _window.Click(Find(text)!);
}
