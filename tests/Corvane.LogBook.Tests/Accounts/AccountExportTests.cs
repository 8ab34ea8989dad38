/*
 * Exercises export, import, clean-up, reset and repair of accounts on real files in a folder of
 * the test's own. The constructor creates two accounts, opens ines and stores one dive there, so
 * each test starts with an open log book. The dialogs are scripted through Ports: a test sets
 * paths, choice or answer first and afterwards reads which choosers and alerts came up.
 * Loop.PumpUntil drives the asynchronous work to its end.
 */
using System.IO.Compression;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

/// <summary>Dives on their way out of an account, and from one into another, while a log book is open.</summary>
public sealed class AccountExportTests : AccountTests
{
    private readonly DiveSiteRepository _sites = new();
    private readonly DesktopFileMenuController _files;
    private readonly UserAccount _ines;
    private readonly UserAccount _tomasz;

    public AccountExportTests()
    {
        var browsing = new BrowsingModule(Cache, new SelectionState());
        _files = new DesktopFileMenuController(Profile, Cache, browsing.Selection, _sites, new KnownDiveComputers(Connection, browsing));
        (_ines, _tomasz) = (Profile.UserAccounts.CreateAccount("ines", "Ines", null), Profile.UserAccounts.CreateAccount("tomasz", "Tomasz", null));
        // The dive goes into the log book that is open, so the switch has to come first.
        Loop.PumpUntil(Profile.SwitchProfileToActive(_ines));
        Loop.PumpUntil(Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log", DiveOrigin.DiveComputer));
    }

    public override void Dispose()
    {
        // Goes before the base class takes away the connection, the loop and the folder.
        _sites.Dispose();
        base.Dispose();
    }

    [Fact]
    public void An_account_and_its_log_book_are_handed_to_the_diver_and_nothing_stays_behind()
    {
        // Taken before the exports, so that a temporary file left among the accounts shows up in
        // the comparison below.
        var before = Directory.GetFileSystemEntries(Folder.File("users"), "*", SearchOption.AllDirectories).Order().ToList();
        Ports.ChosenPaths = [Folder.File("ines.zip")];
        Loop.PumpUntil(AccountExport.BackupAccount(_ines));
        Ports.ChosenPaths = [Folder.File("ines.db")];
        Loop.PumpUntil(_files.ExportDatabaseOf(_ines));

        Assert.Equal(["ines_2024-06-01.zip", "Corvane Cloud (ines) 2024-06-01.db"], Ports.Choosers.Select(chooser => chooser.Split('|')[1]));
        // The database is unpacked so that both exports can be opened and counted; each must hold
        // the one dive although the log book was open.
        using (var zip = ZipFile.OpenRead(Folder.File("ines.zip"))) zip.GetEntry("dive_data.db")!.ExtractToFile(Folder.File("unzipped.db"));
        Assert.All(["unzipped.db", "ines.db"], name => Assert.Equal(1, DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(Folder.File(name))));
        Assert.Equal(before, Directory.GetFileSystemEntries(Folder.File("users"), "*", SearchOption.AllDirectories).Order());

        // Without a log book file there is nothing to export: the alert comes without a chooser,
        // so their count stays at 2.
        File.Delete(_tomasz.Config.DatabaseFilePath);
        Loop.PumpUntil(_files.ExportDatabaseOf(_tomasz));
        Assert.Equal((2, "file/export_unsuccessful"), (Ports.Choosers.Count, Ports.Alerts[^1].Title));
        Ports.ChosenPaths = [Folder.File("gone", "ines.zip")];
        Loop.PumpUntil(AccountExport.BackupAccount(_ines));
        Assert.Equal("The folder is not there any more.", Ports.Alerts[^1].Text);
    }

    [Fact]
    public void What_killed_work_has_left_goes_at_the_next_start_and_nothing_that_the_diver_has_saved()
    {
        // These two look like exports that the diver has saved. They are in the list that must be
        // the same after the clean-up.
        foreach (var name in new[] { "ines_2024-06-01.zip", "ines/Corvane Cloud (ines) 2024-06-01.db" }) File.WriteAllText(Folder.File("users", name), "an export");
        var before = Directory.GetFileSystemEntries(Folder.File("users"), "*", SearchOption.AllDirectories).Order().ToList();
        var half = $"{Guid.NewGuid():N}.new";
        // Each name contains a GUID followed by .new, some with a journal, backup or damaged
        // suffix behind it. That part sets them apart from the saved exports above.
        string[] left =
        [
            $"ines_2024-06-01.zip.{half}", $"ines/dive_data.db.{half}", $"ines/dive_data.db.{half}-journal", $"tomasz/dive_data.db.{half}.backup",
            $"tomasz/dive_data.db.{half}.damaged-journal",
        ];
        foreach (var name in left) File.WriteAllText(Folder.File("users", name), "half a log book");
        // The scratch folder is not disposed, as in a process that was killed, so it is still
        // there for the clean-up.
        File.WriteAllText(new ScratchFolder().File("ines_2024-06-01.zip"), "half an archive");
        AccountLeftovers.Remove();
        Assert.False(Directory.Exists(Folder.File("scratch")));
        Assert.Equal(before, Directory.GetFileSystemEntries(Folder.File("users"), "*", SearchOption.AllDirectories).Order());
    }

    [Fact]
    public void Dives_go_from_one_account_into_another_while_either_is_open()
    {
        Ports.Choice = 0;
        // The argument is the account that receives: the dive of ines lands in the file of tomasz,
        // while ines stays the open account.
        Loop.PumpUntil(_files.ImportLocalAccountFrom(_tomasz));
        Assert.Equal((1, _ines), (DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(_tomasz.Config.DatabaseFilePath), Profile.Session?.Account));

        using (var store = new DataService(_tomasz.Config.DatabaseFilePath))
            Loop.PumpUntil(store.UpsertLogDataAsync(new DeliveredLog("cv-qnf", NativeLogWriter.Write(SampleDives.KelpForest()), "log")));
        // tomasz now has two dives, one of which ines has already. That one is not doubled, so the
        // list holds 2 and not 3.
        Loop.PumpUntil(_files.ImportLocalAccountFrom(_ines));
        Assert.Equal(2, Cache.GetDiveLogList().Count);
    }

    [Fact]
    public void Where_no_other_account_has_dives_the_diver_hears_so_and_is_asked_nothing()
    {
        // Gives the other account a log book without dives, so that the alert does not merely come
        // from a missing file.
        LogBookFile.Open(_tomasz.Config.DatabaseFilePath).Dispose();
        Loop.PumpUntil(_files.ImportLocalAccountFrom(_ines));
        Assert.Equal("profile/no_dives_to_copy", Assert.Single(Ports.Alerts).Text);
    }

    [Fact]
    public void A_shipped_file_is_copied_or_its_lack_logged()
    {
        UserAccountFunctions.CopyResourceFile("firmware/FirmwareData.json", Folder.File("copy.json"));
        UserAccountFunctions.CopyResourceFile("none.json", Folder.File("none.json"));
        Assert.Equal((true, false), (File.Exists(Folder.File("copy.json")), File.Exists(Folder.File("none.json"))));
        Assert.Contains("[ERROR]: Failed to load resource none.json", Log.Lines);
    }

    /// <param name="daysAhead">The backup's, by a clock that was wrong when it was made or when the dives were deleted.</param>
    [Theory]
    [InlineData(-1)]
    [InlineData(300)]
    public void After_a_reset_a_repair_brings_back_only_what_came_later(int daysAhead)
    {
        // One backup is from before the reset, one from after it. With 300, the first is dated 300
        // days ahead and the second 300 days back, so the file dates put them in the wrong order
        // and cannot guide the repair.
        var (before, after) = (Folder.File("users", "ines", "dive_data_15days.db"), Folder.File("users", "ines", "dive_data_5days.db"));
        DatabaseFile.Copy(_ines.Config.DatabaseFilePath, before);
        File.SetLastWriteTimeUtc(before, Loop.Clock.GetUtcNow().UtcDateTime.AddDays(daysAhead));
        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.True(Loop.PumpUntil(UserAccountFunctions.CleanDatabase(Profile, _ines)));
        Loop.PumpUntil(Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.KelpForest()), "log", DiveOrigin.DiveComputer));
        DatabaseFile.Copy(_ines.Config.DatabaseFilePath, after);
        File.SetLastWriteTimeUtc(after, Loop.Clock.GetUtcNow().UtcDateTime.AddDays(-daysAhead));
        Loop.PumpUntil(Cache.DeleteAsync([.. Cache.GetDiveLogList().Select(dive => dive.DiveID)]));
        // Removes the records of the deletions, so that they cannot be what keeps a dive away. The
        // older backup still holds the first dive, which must stay away because it was there
        // before the reset.
        Connection.Connection!.Execute("DELETE FROM SyncV3MetadataDelete");
        Connection.Connection.Execute("DELETE FROM DeletedLogs");

        Assert.True(Loop.PumpUntil(UserAccountFunctions.RepairDatabase(Profile, _ines)));

        Assert.Equal(SampleDives.KelpForest().DiveLogHeader.Timestamp, Assert.Single(Cache.GetDiveLogList()).DiveLogHeader.Timestamp);
    }
}
