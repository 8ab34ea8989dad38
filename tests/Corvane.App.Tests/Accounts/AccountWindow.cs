/*
 * Hosts the whole application in a headless window on a temporary folder and drives it by what can
 * be seen. The constructor sets the folder and shows the window, Start starts the application, and
 * DisposeAsync closes it and resets the static settings. Texts, Click and Type search through
 * Visible, which searches only Top: the last dialog, else the landing panel, else the side panel.
 * Pending jobs of the UI thread are run before texts are read, so that they are up to date.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Accounts;
using Corvane.App.Dialogs;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.App.Tests.Accounts;

/// <summary>The whole application, used by a diver who looks only at what lies on top: a dialog, the landing panel or the side panel.</summary>
/// <remarks>There is a cloud when it is given one.</remarks>
internal sealed class AccountWindow : IAsyncDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly MainWindow _window = new() { Width = 1280, Height = 720 };
    private readonly LogBookStart _logBook;
    private readonly Main _main;

    public AccountWindow(LocalCloud? cloud = null)
    {
        _logBook = new(cloud?.Deployment);
        // The setting is static and must be in place before Main is built. Two windows alive at
        // once would share the folder that was set last.
        PersistentData.Folder = _folder.Path;
        // The banner about them would take the place of others.
        CVCVersion.LastUserInfoExaminedVersion = CVCVersion.Version;
        _main = new Main(_window, _logBook);
        _window.Show();
    }

    public MainWindow Window => _window;

    public LogBookStart LogBook => _logBook;

    /// <summary>
    /// Rooms can be null, and then this throws. The tests read it after Start.
    /// </summary>
    public ProfileController Profile => _logBook.Rooms!.Profile;

    public ILocalCache Cache => _logBook.Rooms!.LocalCache;

    public string? OpenAccount => Profile.Session?.Account.Username;

    /// <summary>The log book says that it has no dives.</summary>
    public bool InvitesToImport => _window.FindControl<LogBookScreen>("LogBook")!.FindControl<Control>("Invitation")!.IsVisible;

    /// <summary>All that the diver can read there, without colours.</summary>
    public string Texts
    {
        get
        {
            Dispatcher.UIThread.RunJobs();
            return string.Join('|', Visible<TextBlock>().Select(Read).Where(text => !string.IsNullOrEmpty(text)));
        }
    }

    /// <summary>What it invites to, if it is seen.</summary>
    public Banner? Banner => _window.GetVisualDescendants().OfType<Banner>().SingleOrDefault(banner => banner.Focusable);

    private Visual Top
    {
        get
        {
            // The pattern takes the last child, so of two open dialogs the later one counts. The
            // side panel is the fallback even when it shows nothing, and Texts is then empty.
            if (_window.FindControl<DialogHost>("DialogHost") is { IsVisible: true, Children: [.., var dialog] }) return dialog;
            return _window.GetVisualDescendants().OfType<FullScreenBlocker>().FirstOrDefault(landing => landing.IsEffectivelyVisible)
                ?? (Visual)_window.FindControl<SidePanel>("SidePanel")!;
        }
    }

    /// <summary>An account of this installation that has signed in earlier, and is opened by the next start.</summary>
    public static UserAccountConfigModel AddOnline(LocalCloud cloud, string address, string password)
    {
        var account = UserAccountsPersistence.CreateNewUser(address, "Ines", address);
        account.IdentityId = cloud.Users.Add(address, password).IdentityId;
        // The token is issued for the identity, so the user has to be added to the cloud first.
        account.AuthWebToken = cloud.Keys.IssueWebToken(account.IdentityId);
        UserAccountsPersistence.SetActiveAccount(address, notify: false);
        return account;
    }

    public string File(params string[] path) => _folder.File(path);

    public Task Start() => _main.Start();

    /// <summary>Comes back from the browser.</summary>
    public void OpenLink(string link) => _logBook.OpenLink(link);

    public void OpenFromHeader(string name)
    {
        // A header button may show its name as content or only as a tooltip, so both are compared.
        // Single throws when none or several match.
        var button = _window.FindControl<HeaderMenu>("Header")!.GetVisualDescendants().OfType<ToggleButton>()
            .Single(button => name.Equals(button.Content) || name.Equals(ToolTip.GetTip(button)));
        _window.Click(button);
    }

    public void Click(string text)
    {
        // When several blocks bear the text, the last one in the visual tree is taken. The click
        // goes to the button around it, or to the block itself if there is none.
        var block = Visible<TextBlock>().LastOrDefault(block => Read(block) == text);
        Assert.True(block is not null, $"\"{text}\" is not among {Texts}");
        _window.Click((Control?)block.FindAncestorOfType<Button>() ?? block);
    }

    public void Press(Key key) => _window.Press(key);

    /// <summary>Writes over what the field holds.</summary>
    public void Type(string field, string text)
    {
        var box = Visible<CVUI_InputField>().Single(input => (string?)input.Header == field).GetVisualDescendants().OfType<TextBox>().Single();
        // Typing replaces the selected text. The box keeps the focus, so that a following
        // Press(Key.Enter) confirms this field.
        box.Focus();
        box.SelectAll();
        _window.KeyTextInput(text);
        Dispatcher.UIThread.RunJobs();
    }

    public void Resize(double width, double height)
    {
        (_window.Width, _window.Height) = (width, height);
        Dispatcher.UIThread.RunJobs();
    }

    public bool Sees<T>() where T : Control => _window.GetVisualDescendants().OfType<T>().Any(control => control.IsEffectivelyVisible);

    public async Task WaitFor(string text)
    {
        try
        {
            await Patience.Until(() => Texts.Contains(text, StringComparison.Ordinal));
        }
        catch (TimeoutException)
        {
            // Asserts once more, so that a failure shows the texts that were there instead of a
            // bare timeout.
            Assert.Contains(text, Texts);
        }
    }

    public async Task WaitUntil(Func<bool> isReached)
    {
        await Patience.Until(isReached);
        // The condition can be met while jobs are still queued. They are run here, so that the
        // next step finds the window settled.
        Dispatcher.UIThread.RunJobs();
    }

    public void Save(string picture)
    {
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, picture);
    }

    public async ValueTask DisposeAsync()
    {
        var closed = new TaskCompletionSource();
        // Attached before Close, which may raise Closed before it returns. The wait has a limit,
        // so a window that doesn't close fails the test and doesn't hang it.
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        await closed.Task.WaitAsync(Patience.Longest);
        _main.Dispose();
        Preferences.Open(null);
        PersistentData.Folder = null;
        // Deleted last, after the window and Main, which work with its files, are gone.
        _folder.Dispose();
    }

    /// <summary>
    /// Text made of inline runs is read from the runs, whose formatting is lost. Other blocks give
    /// their plain Text, which may be null.
    /// </summary>
    private static string? Read(TextBlock block) => block.Inlines is { Count: > 0 } runs ? runs.Text : block.Text;

    /// <summary>
    /// A control counts as seen only if its ancestors are visible too, so the contents of a hidden
    /// panel are left out.
    /// </summary>
    private IEnumerable<T> Visible<T>() where T : Control => Top.GetVisualDescendants().OfType<T>().Where(control => control.IsEffectivelyVisible);
}
