using System.IO.Compression;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

/// <summary>Dives on their way out of an account, and from one into another, while a log book is open.</summary>
public sealed class AccountExportTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly SQLiteConnectionReference _connection = new();
    private readonly LocalCache _cache;
    private readonly ProfileController _profile;
    private readonly DesktopFileMenuController _files;
    private readonly UserAccount _ines;
    private readonly UserAccount _tomasz;

    public AccountExportTests()
    {
        PersistentData.Folder = _folder.Path;
        _cache = new LocalCache(new DataService(_connection), new LogBookCare());
        _profile = new ProfileController(_cache, _connection);
        _files = new DesktopFileMenuController(_profile, _cache, new SelectionState());
        (_ines, _tomasz) = (_profile.UserAccounts.CreateAccount("ines", "Ines", null), _profile.UserAccounts.CreateAccount("tomasz", "Tomasz", null));
        _loop.PumpUntil(_profile.SwitchProfileToActive(_ines));
        _loop.PumpUntil(_cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log"));
    }

    public void Dispose()
    {
        _profile.Dispose();
        _connection.Dispose();
        _ports.Dispose();
        _log.Dispose();
        _settings.Dispose();
        _loop.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void An_account_and_its_log_book_are_handed_to_the_diver_and_nothing_stays_behind()
    {
        var before = Directory.GetFileSystemEntries(_folder.File("users"), "*", SearchOption.AllDirectories).Order().ToList();
        _ports.ChosenPaths = [_folder.File("ines.zip")];
        _loop.PumpUntil(AccountExport.BackupAccount(_ines));
        _ports.ChosenPaths = [_folder.File("ines.db")];
        _loop.PumpUntil(AccountExport.ExportDatabase(_ines));

        Assert.Equal(["ines_2024-01-6.zip", "Corvane Cloud (ines) 2024-06-01.db"], _ports.Choosers.Select(chooser => chooser.Split('|')[1]));
        using (var zip = ZipFile.OpenRead(_folder.File("ines.zip"))) zip.GetEntry("dive_data.db")!.ExtractToFile(_folder.File("unzipped.db"));
        Assert.All(["unzipped.db", "ines.db"], name => Assert.Equal(1, DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(_folder.File(name))));
        Assert.Equal(before, Directory.GetFileSystemEntries(_folder.File("users"), "*", SearchOption.AllDirectories).Order());

        File.Delete(_tomasz.Config.DatabaseFilePath);
        _loop.PumpUntil(AccountExport.ExportDatabase(_tomasz));
        Assert.Equal((2, "common/error"), (_ports.Choosers.Count, _ports.Alerts[^1].Title));
    }

    [Fact]
    public void Dives_go_from_one_account_into_another_while_either_is_open()
    {
        _ports.Choice = 0;
        _loop.PumpUntil(_files.ImportLocalAccountFrom(_tomasz));
        Assert.Equal((1, _ines), (DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(_tomasz.Config.DatabaseFilePath), _profile.Session?.Account));

        using (var store = new DataService(_tomasz.Config.DatabaseFilePath))
            _loop.PumpUntil(store.UpsertLogDataAsync(new DeliveredLog("cv-qnf", NativeLogWriter.Write(SampleDives.KelpForest()), "log")));
        _loop.PumpUntil(_files.ImportLocalAccountFrom(_ines));
        Assert.Equal(2, _cache.GetDiveLogList().Count);
    }

    [Fact]
    public void After_a_reset_a_repair_brings_back_only_what_came_later()
    {
        var backup = _folder.File("users", "ines", "dive_data_5days.db");
        DatabaseFile.Copy(_ines.Config.DatabaseFilePath, backup);
        File.SetLastWriteTimeUtc(backup, _loop.Clock.GetUtcNow().UtcDateTime.AddDays(-1));
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.True(_loop.PumpUntil(UserAccountFunctions.CleanDatabase(_profile, _ines)));
        _loop.PumpUntil(_cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.KelpForest()), "log"));

        Assert.True(_loop.PumpUntil(UserAccountFunctions.RepairDatabase(_profile, _ines)));

        Assert.Equal(SampleDives.KelpForest().DiveLogHeader.Timestamp, Assert.Single(_cache.GetDiveLogList()).DiveLogHeader.Timestamp);
        Assert.True(File.Exists(backup));
    }
}
