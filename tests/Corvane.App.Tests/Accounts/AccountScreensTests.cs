/*
 * Runs the whole application without a cloud and goes through its account screens as a diver
 * would. xUnit creates the class anew for each test, so each has its own AccountWindow with its
 * own folder. Accounts that must exist beforehand are written after the window is constructed,
 * which sets the folder, and before Start, which opens the active one. The tests then click and
 * type by visible text. Texts joins what lies on top with "|", so the expected strings also fix
 * the order on the screen.
 */
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.App.Tests.Accounts;

/// <summary>Accounts as they are without a cloud.</summary>
public sealed class AccountScreensTests : IAsyncDisposable
{
    /// <summary>
    /// Created before the window and disposed after it, so that it covers the window's whole life.
    /// </summary>
    private readonly CapturedLog _log = new();
    private readonly AccountWindow _window = new();

    public async ValueTask DisposeAsync()
    {
        await _window.DisposeAsync();
        _log.Dispose();
    }

    [AvaloniaFact]
    public async Task Two_divers_share_a_computer()
    {
        await _window.Start();
        // No account was prepared, so the start itself has made and opened "local".
        Assert.Equal("local", _window.OpenAccount);
        _window.OpenFromHeader("Accounts");
        _window.Click("Create account");
        Assert.Equal("Create account|Name|The dives of this account stay on this device.|Create local account", _window.Texts);
        // "Reef" has 4 characters, one fewer than the form accepts.
        _window.Type("Name", "Reef");
        _window.Press(Key.Enter);
        Assert.EndsWith("At least 5 characters", _window.Texts);
        // This differs from the existing "My dives" only by case and a leading space. Neither
        // makes a new name, and the message quotes it trimmed.
        _window.Type("Name", " my DIVES");
        _window.Press(Key.Enter);
        Assert.Contains("There is already an account called \"my DIVES\"", _window.Texts);
        _window.Type("Name", "North Sea");
        _window.Press(Key.Enter);
        await _window.WaitFor("N|North Sea|Local account|Dives|0|Open this account|Manage account");
        _window.Save("accounts-preview");

        _window.Click("Open this account");
        // The account is opened under its name in lower case. Empty Texts mean that no panel with
        // text is left in front of the log book.
        await _window.WaitUntil(() => _window is { OpenAccount: "north sea", Texts: "" });
        _window.OpenFromHeader("Accounts");
        await _window.WaitFor("Accounts|M|My dives|Dives: 0|N|North Sea|Dives: 0|Create account");
        _window.Save("accounts");

        _window.Click("My dives");
        _window.Click("Manage account");
        // Escape leads back from managing the account to the view of the account, and doesn't
        // close the panel.
        _window.Press(Key.Escape);
        Assert.EndsWith("Open this account|Manage account", _window.Texts);
    }

    [AvaloniaFact]
    public async Task A_cloud_account_opens_offline_and_nothing_that_needs_the_cloud_is_shown()
    {
        // Prepared before Start, so that the start opens this account and doesn't create "local".
        UserAccountsPersistence.CreateNewUser("ines@example.org", "Ines", "ines@example.org");
        UserAccountsPersistence.SetActiveAccount("ines@example.org", notify: false);
        await _window.Start();
        Assert.Equal(("ines@example.org", ""), (_window.OpenAccount, _window.Texts));

        _window.OpenFromHeader("Account");
        await _window.WaitFor("Account|I|Ines|ines@example.org|Dives|0|Manage account");
        _window.Click("Manage account");
        await _window.WaitFor("Ines|ines@example.org|Name|Choose a picture|Export account|Backups of the log book|Delete dives on this device|Delete account|Sign out");
        _window.Type("Name", "Ines K.");
        _window.Press(Key.Enter);
        Assert.Equal("Ines K.", UserAccountsPersistence.ActiveUserConfig!.DisplayName);

        // As another installation does it, while the cursor is still in the field.
        UserAccountFunctions.Rename(_window.Profile, _window.Profile.Session!.Account, "Ines Kay");
        // The field has to take over the name from outside even though it holds the focus, so the
        // wait looks at the focused element itself.
        await _window.WaitUntil(() => _window.Window.FocusManager!.GetFocusedElement() is TextBox { Text: "Ines Kay" });
        // Renames it back from "Ines Kay". The list of known accounts below expects "Ines K.",
        // which shows that this second edit was stored too.
        _window.Type("Name", "Ines K.");
        _window.Press(Key.Enter);

        _window.Click("Sign out");
        await _window.WaitFor("Corvane|Your dives are kept in an account. Sign in to yours, or create one.|Sign in|Create account|Advanced options");
        _window.Click("Sign in");
        await _window.WaitFor("Known accounts|I|Ines K.|Dives: 0");
        _window.Save("accounts-known");
        _window.Click("Ines K.");
        await _window.WaitUntil(() => _window is { OpenAccount: "ines@example.org", Texts: "" });
    }

    [AvaloniaFact]
    public async Task The_open_account_is_deleted_only_after_a_question_and_leaves_the_landing_panel()
    {
        await _window.Start();
        _window.OpenFromHeader("Account");
        _window.Click("Manage account");
        // Enter must refuse just as Escape does, so that a key pressed in haste deletes nothing.
        // The account is still open after either.
        foreach (var answer in new[] { Key.Escape, Key.Enter })
        {
            _window.Click("Delete account");
            Assert.Contains("All dives of the account \"My dives\" are deleted from this device, and its dive computers are forgotten. The dives are not in the cloud", _window.Texts);
            _window.Press(answer);
            Assert.Equal("local", _window.OpenAccount);
        }

        _window.Click("Delete account");
        _window.Click("Delete");
        // Unlike after signing out, "Sign in" is not offered here, because the only account is
        // gone.
        await _window.WaitFor("Corvane|Your dives are kept in an account. Sign in to yours, or create one.|Create account|Advanced options");
        Assert.False(Directory.Exists(_window.File("users", "local")));
    }

    [AvaloniaFact]
    public async Task A_damaged_log_book_is_shown_and_repaired_and_the_damaged_file_can_be_sent_to_support()
    {
        byte[] log;
        var path = _window.File("users", "local", "dive_data.db");
        // Created by hand, because the log book has to be filled and damaged before Start opens
        // it.
        UserAccountsPersistence.CreateNewUser("local", "My dives", email: null);
        UserAccountsPersistence.SetActiveAccount("local", notify: false);
        // Each using closes the file before the next step touches it. First 40 dives are written,
        // then the stored bytes at index 20, from the middle of them, are read back, and these
        // tell DamagePageOf where to do the damage.
        using (var store = LogBookFile.Open(path)) await store.UpsertLogDataAsync([.. SampleDives.Daily(40)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]);
        using (var file = new DatabaseConnection(path)) log = file.QueryValues<byte[]>("select data_bytes_1 from log_data")[20]!;
        LogBookFile.DamagePageOf(path, log);

        await _window.Start();
        await _window.WaitFor("The log book of this account is damaged.");
        // The dives are counted on another thread.
        await _window.WaitFor("Dives|40|");
        // All 40 dives are still counted in spite of the damage, and beside signing out only the
        // repair is offered.
        Assert.EndsWith("Dives|40|Repair|Sign out", _window.Texts);
        _window.Save("accounts-damaged");
        _window.Click("Repair");
        await _window.WaitFor("Complete");
        _window.Save("accounts-repaired");
        _window.Click("OK");
        await _window.WaitFor("Manage account");

        // The repair keeps the damaged log book as an account of its own, marked "(corrupt)", from
        // which it can be exported or sent to support.
        _window.OpenFromHeader("Accounts");
        await _window.WaitFor("My dives (corrupt)");
        _window.Click("My dives (corrupt)");
        await _window.WaitFor("Export account|Email support|Delete account");
        _window.Save("accounts-corrupt");
    }

    [AvaloniaFact]
    public async Task A_log_book_that_another_program_holds_does_not_look_empty()
    {
        await _window.Start();
        // With no account open the landing panel shows, and the other connection can lock the
        // file.
        await _window.Profile.SetActiveAccount("");
        // Without pooling, disposing the connection closes the file itself. That ends the open
        // transaction, and the lock is gone when "Try again" is clicked.
        using (var program = new SqliteConnection($"Data Source={_window.File("users", "local", "dive_data.db")};Pooling=False"))
        {
            program.Open();
            using var command = program.CreateCommand();
            // An exclusive transaction takes its lock at once, while a plain "begin" would wait
            // for the first read or write.
            command.CommandText = "begin exclusive";
            command.ExecuteNonQuery();

            await _window.WaitFor("Sign in|");
            _window.Click("Sign in");
            await _window.WaitFor("My dives|Dives: Not available");
            _window.Click("My dives");
            await _window.WaitUntil(() => _window.OpenAccount == "local");
            // An invitation to import would tell the diver that the log book is empty, when it
            // only can't be read.
            Assert.False(_window.InvitesToImport);
            await _window.WaitFor("Another program is using the log book.");
        }

        _window.Click("Try again");
        // Now the file can be read and really has no dives, so the same invitation is right.
        await _window.WaitUntil(() => _window.InvitesToImport);
    }

    [AvaloniaFact]
    public async Task All_accounts_are_backed_up_deleted_and_restored()
    {
        await _window.Start();
        await _window.Profile.SetActiveAccount("");
        await _window.WaitFor("Advanced options");
        _window.Click("Advanced options");
        _window.Save("accounts-advanced");
        // There is no backup yet, so there is nothing to restore. The action is expected only
        // after the backup below.
        Assert.DoesNotContain("Restore accounts", _window.Texts);
        await Choose("Back up all accounts", "All accounts are backed up.");
        await Choose("Delete all accounts", "All accounts are deleted.");
        Assert.Empty(_window.Profile.UserAccounts.KnownAccounts);
        await Choose("Restore accounts", "The accounts of the backup are back.");
        Assert.Equal("My dives", Assert.Single(_window.Profile.UserAccounts.KnownAccounts.Values).Config.DisplayName);

        async Task Choose(string action, string end)
        {
            // The first click opens a question whose button bears the same text. The second click
            // reaches that button, because Click looks only at what then lies on top.
            _window.Click(action);
            _window.Click(action);
            await _window.WaitFor(end);
            _window.Click("OK");
        }
    }
}
