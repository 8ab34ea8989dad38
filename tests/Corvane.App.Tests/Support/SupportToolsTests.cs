/*
 * Works the support tools as their user does, by clicking visible texts and typing commands into
 * the box named `Line`. The tools are unlocked either by a file at `DeveloperMenu.UnlockFilePath`
 * or by options in the account's status record in the cloud. `LocalCloud` plays the cloud and
 * `AccountWindow` holds the application with its window. Tests set up files, accounts and records,
 * await `_diver.Start()` and then look at the menu. `Find`, `Type` and `Click` do the searching
 * and pressing for all of them.
 */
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
using Corvane.LogBook.Store;
using Corvane.LogBook.Support;
using Corvane.TestKit;

namespace Corvane.App.Tests.Support;

public sealed class SupportToolsTests : IAsyncDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly AccountWindow _diver;

    public SupportToolsTests()
    {
        _cloud = new(_folder.Path);
        _diver = new(_cloud);
    }

    private MainWindow Window => _diver.Window;

    public async ValueTask DisposeAsync()
    {
        // The application ends first, while the cloud and the folder it may still use exist.
        await _diver.DisposeAsync();
        _cloud.Dispose();
        _folder.Dispose();
    }

    [AvaloniaFact]
    public async Task Whoever_may_use_the_tools_finds_them_in_the_menu_and_the_term_behind_a_text()
    {
        await _diver.Start();
        Click("About");
        Assert.Null(Find("Support tools"));
        // This click closes the menu again, so that the one after the file is written opens it
        // anew and finds the tools unlocked.
        Click("About");
        File.WriteAllText(DeveloperMenu.UnlockFilePath, "");
        Click("About");
        Click("Support tools");

        Type("showspy");
        // While the spy is open, a click names the term behind a text instead of doing its usual
        // work, which is why no file menu may appear.
        Click("File");
        var spy = Window.GetVisualDescendants().OfType<LocalizationSpyUi>().Single();
        Assert.Contains("Term: menu/file\nEnglish: File", spy.FindControl<SelectableTextBlock>("Facts")!.Text);
        Assert.Empty(Window.GetVisualDescendants().OfType<FileMenu>());
        Picture.Save(Window, "support-tools");

        // Closed, it leaves the window as it was.
        Window.Click(Window.GetVisualDescendants().OfType<ToolWindow>().Single().FindControl<Button>("Close")!);
        Click("File");
        Assert.NotEmpty(Window.GetVisualDescendants().OfType<FileMenu>());

        // In the end the window closes with all of them in it.
        foreach (var tool in new[] { "frameb", "showspy", "showscreenshotter" }) Type(tool);
        // All three tools are left open on purpose, so that `DisposeAsync` closes the window with
        // them.
        Assert.Equal(3, Window.GetVisualDescendants().OfType<ToolWindow>().Count());
    }

    [AvaloniaFact]
    public async Task A_hidden_part_of_a_panel_is_shown_by_its_name()
    {
        await _diver.Start();
        await _diver.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.DiveComputer);
        // The panel's parts are there only once the dive has arrived, so the search below has to
        // wait for them.
        await _diver.WaitUntil(() => Window.GetVisualDescendants().Any(part => part.Name == "CardMenu"));
        var hidden = Window.GetVisualDescendants().Single(part => part.Name == "CardMenu");
        Assert.False(hidden.IsVisible);
        Assert.True(new SupportWindow(Window).ShowControl("CardMenu"));
        Assert.True(hidden.IsVisible);
        // No part has this name, and the answer is false instead of an exception.
        Assert.False(new SupportWindow(Window).ShowControl("Wreck"));
    }

    [AvaloniaFact]
    public async Task The_cloud_can_grant_some_to_one_account()
    {
        // This account has no options in the cloud. It is switched to at the end, to show that the
        // grant does not go along.
        var other = UserAccountsPersistence.CreateNewUser("other", "Other", email: null);
        var ines = AccountWindow.AddOnline(_cloud, "ines@example.org", "Nitrox32!");
        _cloud.RecordsOf(ines.IdentityId!).Put("status", ines.IdentityId!, new { id = ines.IdentityId, UserDevOptions = "[sharedb, savelogs]" });
        await _diver.Start();
        // The options come from the cloud after the start, so the menu turns visible with a delay.
        await _diver.WaitUntil(() => _diver.LogBook.Rooms!.DeveloperMenu.IsVisible);
        Click("About");
        Click("Support tools");
        var commands = Window.GetVisualDescendants().OfType<ScrollerFilter>().Single(list => list.Name == "Commands");
        // Only the granted commands are listed, in alphabetical order although the record names
        // `sharedb` first.
        Assert.Equal(["savelogs", "sharedb"], commands.Items.Cast<SelectViewContent>().Select(row => row.Label));

        var errors = new List<string>();
        _diver.LogBook.Rooms!.Sync!.Flow.OnSyncFlowError += run => errors.Add(run.SyncV3Result.SyncFailReason.ToString());
        Type("simsyncerror");
        // `simsyncerror` was not granted, so typing it has no effect until the file unlocks
        // everything.
        Assert.Empty(errors);
        File.WriteAllText(DeveloperMenu.UnlockFilePath, "");
        Type("simsyncerror");
        Assert.Equal(["Simulated Error (999)"], errors);
        // Left in place, the file would unlock the tools for the other account too and hide what
        // the switch of accounts does.
        File.Delete(DeveloperMenu.UnlockFilePath);

        Assert.True(await _diver.Profile.SetActiveAccount(other.AccountName));
        Assert.False(commands.IsAttachedToVisualTree());
        Click("About");
        Assert.Null(Find("Support tools"));
    }

    /// <summary>
    /// In the narrow window one page, "More", leads to the tools. It is open already, so the test
    /// clicks it just once.
    /// </summary>
    [AvaloniaTheory]
    [InlineData(1280, "Settings", "About")]
    [InlineData(420, "More", "More")]
    public async Task The_tools_lead_back_to_the_page_that_was_open(int width, string page, string menu)
    {
        Window.Width = width;
        await _diver.Start();
        File.WriteAllText(DeveloperMenu.UnlockFilePath, "");
        Click(page);
        var before = _diver.Texts;
        if (menu != page) Click(menu);
        Click("Support tools");
        Assert.NotNull(Find("Type a command"));
        Window.Press(Key.Escape);
        Assert.Equal(before, _diver.Texts);
    }

    /// <summary>
    /// Runs the queued work first, so that the effect of the last click is seen. Hidden texts do
    /// not count; null means that none is visible, and `Click` relies on there being one.
    /// </summary>
    private TextBlock? Find(string text)
    {
        Dispatcher.UIThread.RunJobs();
        return Window.GetVisualDescendants().OfType<TextBlock>().FirstOrDefault(block => block.Text == text && block.IsEffectivelyVisible);
    }

    /// <summary>
    /// Needs exactly one box named `Line` in the window, so the tools have to be open.
    /// </summary>
    private void Type(string command)
    {
        Window.GetVisualDescendants().OfType<TextBox>().Single(box => box.Name == "Line").Focus();
        Window.KeyTextInput(command);
        Window.Press(Key.Enter);
    }

    private void Click(string text) => Window.Click(Find(text)!);
}
