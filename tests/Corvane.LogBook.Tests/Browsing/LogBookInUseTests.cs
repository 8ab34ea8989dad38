/*
 * Locks the log book's SQLite file from a second connection and checks that both a profile panel
 * and a card's picture report the wait, then finish once the lock ends. The dive is stored before
 * the lock, and panel and card are started under it. The test pumps the diver's loop itself, first
 * until both have reported and again after the commit.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;
using OxyPlot;

namespace Corvane.LogBook.Tests.Browsing;

/// <summary>Another program holds the log book while the diver looks at dives.</summary>
public sealed class LogBookInUseTests : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    private readonly DiverWithLogBook _diver = new();
    private readonly SqliteConnection _otherProgram;

    /// <summary>
    /// Without pooling, disposing the connection really closes the file; a pooled one would keep it
    /// open behind the diver's back.
    /// </summary>
    public LogBookInUseTests() => _otherProgram = new($"Data Source={_diver.LogBook.DatabasePath};Pooling=False");

    public void Dispose()
    {
        _otherProgram.Dispose();
        _diver.Dispose();
    }

    [Fact]
    public void Profiles_and_cards_say_so_and_come_when_it_lets_go()
    {
        var dive = _diver.Store(LogFile.Of(SampleDives.TrimixWreck()))[0];
        _otherProgram.Open();
        // The transaction belongs to the connection, so the lock outlives this command and lasts
        // until "commit" runs on the same connection.
        Execute("begin exclusive");

        using var controller = new DiveDisplayPanelController(_diver.Cache, _diver.Selection);
        var panel = new Panel();
        controller.Join(panel);
        // The callback only ever sets this, so it records that the card had to wait at some time.
        // The task is not awaited here, since it can't end before the commit below.
        var isCardWaiting = false;
        var row = DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames());
        var card = new GraphDiveLogImageHelper(_diver.Cache).RenderGraphToCardTask(row, new OxySize(200, 90), 1, () => isCardWaiting = true, CancellationToken.None);
        _diver.Loop.PumpUntil(() => isCardWaiting && panel.Shown == "in use", Pause);

        Execute("commit");
        _diver.Loop.PumpUntil(() => card.IsCompleted && panel.Shown == "profile", Pause);
        Assert.NotNull(_diver.Loop.PumpUntil(card));
    }

    private void Execute(string sql)
    {
        using var command = _otherProgram.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }

    /// <summary>
    /// Keeps only the latest call as a word, so "in use" replaces "loading" and "profile" replaces
    /// both.
    /// </summary>
    private sealed class Panel : IWannaDisplayTheseDivesWithSamples
    {
        public string Shown { get; private set; } = "";

        public void SetLoadingDives() => Shown = "loading";

        public void SetLogBookInUse() => Shown = "in use";

        public void DisplayDives(IReadOnlyList<DiveLog> dives, IReadOnlyList<IReadOnlyList<DiveLogSample>> samples, int selectedCount) => Shown = "profile";

        public void HideDisplay() => Shown = "";
    }
}
