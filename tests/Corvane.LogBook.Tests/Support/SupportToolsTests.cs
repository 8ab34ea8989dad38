/*
 * Grants support commands through status records of an account, runs them as typed or chosen, and
 * checks what they show, log, hand out or delete. Hear delivers a record and lets the loop work it
 * off, and only then do the menu and the list of commands reflect it. Run executes one typed line
 * to its end. The class is itself the support window that the tools talk to, and notes in _shown
 * what they open. Files handed out, alerts and prompts are seen through the ports of the diver.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.LogBook.Support;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Support;

public sealed class SupportToolsTests : ISupportWindow, IDisposable
{
    private const string Identity = "eu:1";

    private readonly DiverWithLogBook _diver = new();
    private readonly DeveloperMenu _menu;
    private readonly CVConsoleFunctions _tools;
    private readonly List<string> _shown = [];

    /// <summary>Somebody with an account in the cloud, which is not there.</summary>
    public SupportToolsTests()
    {
        // Records count only if they carry this identity, so it must be set before any test calls
        // Hear.
        _diver.Profile.Session!.Account.Config.IdentityId = Identity;
        _menu = new(_diver.Profile);
        _tools = new(new(_diver.Profile, null, null, new(), () => null, () => null, this), _menu);
    }

    private string[] Commands => [.. _tools.CollectCommands().Select(command => command.Command)];

    public void Dispose() => _diver.Dispose();

    /// <summary>
    /// The answer false stands for a control that does not exist, which the command must report.
    /// </summary>
    bool ISupportWindow.ShowControl(string name)
    {
        _shown.Add(name);
        return name != "nothing";
    }

    /// <summary>
    /// Throws so that a test can see a failing command end in the log and not in the caller.
    /// </summary>
    void ISupportWindow.ShowFrameBehaviour() => throw new InvalidOperationException("The frames are gone.");

    void ISupportWindow.ShowLocalizationSpy() => _shown.Add("spy");

    void ISupportWindow.ShowScreenShotter() => _shown.Add("screenshots");

    [Theory]
    [InlineData("MCPLevel:5", true, 37)]
    [InlineData("MCPLevel:6", true, 39)]
    [InlineData("MCPLevel:abc", true, 0)]
    [InlineData("MCPLevel", false, 0)]
    [InlineData("[sharedb, savelogs]", true, 2)]
    [InlineData("sharedb,,wipeonlinedata", true, 2)]
    [InlineData("sharedb", true, 0)]
    [InlineData("{}", false, 0)]
    public void The_cloud_grants_a_level_or_names_commands(string options, bool isVisible, int count)
    {
        Assert.False(_menu.IsVisible);
        // A record for another identity must change nothing, so the menu is still hidden
        // afterwards.
        Hear(options, "eu:2");
        Assert.False(_menu.IsVisible);
        Hear(options);
        // Level 6 adds two commands to the 37 of level 5. A level that is no number, or a single
        // name without brackets or comma, shows the menu but grants no command.
        Assert.Equal((isVisible, count), (_menu.IsVisible, Commands.Length));
    }

    [Fact]
    public void What_was_granted_goes_with_the_account()
    {
        Hear("MCPLevel:3");
        Hear("[usersupportoptions]");
        // The list adds to the level instead of replacing it: 38 is one more than the 37 commands
        // of level 5.
        Assert.Equal(38, Commands.Length);
        _diver.OpenAccount("other");
        Assert.Equal((false, 0), (_menu.IsVisible, Commands.Length));

        // Whoever can write into the data folder owns the installation.
        File.WriteAllText(DeveloperMenu.UnlockFilePath, "");
        // The file counts by being there, even empty, and it works at once, with no record from
        // the cloud.
        Assert.Equal((true, 37), (_menu.IsVisible, Commands.Length));
    }

    [Fact]
    public void A_typed_command_runs_if_it_is_granted_and_says_what_is_wrong()
    {
        // Nothing is granted yet, so even a command that exists is answered as unknown.
        Run("ogo Table");
        Hear("[ogo, frameb, sharelogsn, lambdadev]");
        // An empty line gives no answer. Case and doubled spaces do not matter, and the words
        // after the name form one text, as in "Dive Table". A missing number is taken as 0, which
        // lambdadev echoes, while a missing text is an error.
        foreach (var line in new[] { "", "ogo  Dive Table", "OGO nothing", "ogo", "sharelogsn 0", "sharelogsn some", "frameb", "lambdadev", "sharedb" }) Run(line);
        Assert.Equal(["Dive Table", "nothing"], _shown);
        string[] answers =
        [
            "There is no command \"ogo\".", "> ogo Dive Table", "> ogo nothing", "Could not find nothing", "> ogo", "ogo objName: Type a text", "> sharelogsn 0",
            "sharelogsn failed: System.ArgumentOutOfRange", "> sharelogsn some", "sharelogsn numFunctions: Type a whole number", "> frameb",
            "frameb failed: System.InvalidOperation", "> lambdadev 0", "There is no cloud.", "There is no command \"sharedb\".",
        ];
        // Cuts each log line down to its message, without the rest of an exception, and drops
        // lines that are not expected answers. A missing, repeated or misplaced answer still
        // fails.
        Assert.Equal(answers, _diver.Log.Lines.Select(line => line.Split(": ", 2)[^1].Split("Exception")[0]).Where(answers.Contains));
        Assert.Empty(_diver.Ports.Revealed);
    }

    [Fact]
    public void A_chosen_command_asks_for_its_parameter()
    {
        Hear("MCPLevel:1");
        var command = _tools.CollectCommands()[0];
        // No answer to the prompt is set up yet, so the command must end without running.
        _diver.Loop.PumpUntil(_tools.Choose(command));
        Assert.Empty(_shown);
        _diver.Ports.Type = _ => Task.FromResult<string?>("Table");
        _diver.Loop.PumpUntil(_tools.Choose(command));
        Assert.Equal(["Table"], _shown);
    }

    [Fact]
    public void Support_gets_the_last_entries_of_the_log_and_a_copy_of_the_log_book()
    {
        Hear("MCPLevel:1");
        ConsoleHost.Start();
        _diver.Store(SampleDives.ReefDives().Select(LogFile.Of));
        LogManager.Trace("first", LogManager.LOGLEVEL.GENERAL);
        LogManager.Trace("second\nline", LogManager.LOGLEVEL.ERROR);
        // The echo of the command is logged before it runs and is itself the third entry, so 3
        // reaches back just to "first".
        Run("sharelogsn 3");
        var end = string.Concat(Enumerable.Repeat(Environment.NewLine, 3));
        // Three line ends close each entry. The single break inside "second" does not make it two
        // entries.
        Assert.Equal($"[GENERAL]: first{end}[ERROR]: second\nline{end}[GENERAL]: > sharelogsn 3{end}", File.ReadAllText(_diver.Ports.Revealed.Single()));

        Run("sharedb");
        // Counts the dives in the file that was handed out, which shows that the copy is a
        // readable log book.
        Assert.Equal(2, DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(_diver.Ports.Revealed[1]));
        Run("emaildump");
        Assert.Equal("FullLog.txt", Path.GetFileName(_diver.Ports.Revealed[2]));
        // The address carries the message, so its length must stay bounded however long the log
        // is.
        Assert.InRange(_diver.Ports.Addresses.Single().Length, 1, 500);
    }

    [Fact]
    public void Nothing_is_deleted_unasked()
    {
        Hear("MCPLevel:6");
        _diver.Store(SampleDives.ReefDives().Select(LogFile.Of));
        Run("resetdb");
        Run("wipeuserfiles");
        // No answer is queued, so both commands ask once and delete nothing.
        Assert.Equal((2, 2, true), (_diver.Ports.Alerts.Count, _diver.Cache.GetDiveLogList().Count, UserAccountsPersistence.DoesUserAccountExist("diver")));
        // One answer is used up by each question, so the second command needs its own.
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Run("resetdb");
        Assert.Empty(_diver.Cache.GetDiveLogList());
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Run("wipeuserfiles");
        Assert.False(UserAccountsPersistence.DoesUserAccountExist("diver"));
    }

    [Fact]
    public void The_term_behind_a_text_is_found_whatever_its_marks()
    {
        var text = LocalizationSpy.AttemptReverseLookup("Support tools")!;
        Assert.Equal("Term: support/tools Translation (English): Support tools\nEnglish: Support tools", text.ToString());
        Assert.Equal([("English", "Support tools")], LocalizationSpy.GetAllTranslations(text.Term));
        // A text that belongs to no term gives null, not an empty result.
        Assert.Null(LocalizationSpy.AttemptReverseLookup("18.3 m"));
    }

    private void Run(string line) => _diver.Loop.PumpUntil(_tools.RunLine(line));

    /// <summary>The status record of an account comes in.</summary>
    private void Hear(string options, string identity = Identity)
    {
        _menu.OnUserStatusUpdate(new() { data = new() { id = identity, UserDevOptions = options } });
        // The menu takes in the record only when the loop runs, so without this the tests would
        // still see the old state.
        _diver.Loop.PumpAll();
    }
}
