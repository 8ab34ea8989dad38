using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>The judge of the simulation has to notice each kind of loss, or a simulation without one would say nothing.</summary>
public class SyncJudgeTests
{
    private const string Dive = "1";
    private const string Notes = "Notes";

    private static readonly DateTime Noon = new(2026, 5, 3, 12, 0, 0, DateTimeKind.Utc);
    private static readonly LogState Whole = new("cv-qnf", "whole", IsWhole: true, Samples: 8, Created: 5, Modified: 5);
    private static readonly LogState Cut = new("cv-qnf", "cut", IsWhole: false, Samples: 4, Created: 6, Modified: 6);

    /// <summary>Cut, too, and created in the same second as the whole one.</summary>
    private static readonly LogState Twin = Cut with { Hash = "twin", Created = Whole.Created };

    public static TheoryData<string, string, string> Losses => new()
    {
        // what was said; what the log books of A and B have in the end; what the judge must say
        { "log", "dive | dive", "" },
        { "log", "dive | none", "B has lost the dive" },
        { "log", "none | none", "has lost the dive" },
        { "log, notes 1 a", "dive a1 | dive a1", "" },
        { "log, notes 1 a", "dive | dive", "is \"\", not \"a\"" },
        { "log, notes 1 a", "dive a1 | dive", "all agree" },
        { "log, notes 1 a, notes 2 b", "dive a1 | dive a1", "is \"a\", not \"b\"" },
        { "log, notes 1 a, notes 2 -", "dive -2 | dive -2", "" },
        { "log, notes 1 a, notes 2 -", "dive a1 | dive a1", "is \"a\", not \"\"" },
        { "log, notes 1 a, notes 1 -", "dive -1 | dive -1", "is \"\", not \"a\"" },
        { "log, notes 1 a, notes 1 b", "dive b1 | dive b1", "" },
        { "log, notes 1 a, notes 1 b", "dive a1 | dive b1", "all agree" },
        { "log, notes 1 a, deletion 2", "none | none", "" },
        { "log, notes 1 a, deletion 2", "dive a1 | dive a1", "was deleted" },
        { "log, notes 1 a, deletion 1", "dive a1 | none", "was deleted" },
        { "log, deletion 1, notes 3 a", "dive a3 | dive a3", "" },
        { "log, deletion 1, notes 3 a", "none | none", "has lost the dive" },
        { "log, deletion 1, notes 3 a", "dive | dive", "is \"\", not \"a\"" },
        { "log, cut log", "dive | dive", "" },
        { "log, cut log", "cut | cut", "not the best" },
        { "log, cut log", "dive | cut", "not the best" },
        { "cut log", "cut | cut", "" },
        { "log, twin log", "dive | twin", "" },
        { "log, twin log", "twin | twin", "not the best" },
    };

    [Theory]
    [MemberData(nameof(Losses))]
    public void Each_loss_is_noticed(string said, string have, string verdict)
    {
        var judge = new SyncJudge();
        foreach (var word in said.Split(", ")) judge.Hear(Read(word));

        var logBooks = have.Split(" | ").Index().ToDictionary(book => "AB"[book.Index].ToString(), book => ReadBook(book.Item));
        var faults = judge.Judge(logBooks);

        if (verdict.Length == 0) Assert.Empty(faults);
        else Assert.Contains(verdict, string.Join('\n', faults));
    }

    /// <summary>A backup that is put back takes with it what no other place has heard, and nothing else.</summary>
    [Theory]
    [InlineData(false, "a")]
    [InlineData(true, "b")]
    public void Only_what_nobody_else_has_may_go_with_a_machine(bool isDelivered, string expected)
    {
        var judge = new SyncJudge();
        judge.Hear(Read("log"));
        judge.Hear(Read("notes 1 a"));
        judge.See("A", ReadBook("dive a1"));
        judge.SeeCloud(ReadBook("dive a1"));
        judge.Hear(Read("notes 2 b"));
        judge.See("A", ReadBook("dive b2"));
        if (isDelivered) judge.SeeCloud(ReadBook("dive b2"));

        judge.SeeAfterLoss("A", ReadBook("dive a1"));

        Assert.Empty(judge.Judge(new Dictionary<string, LogBookState> { ["A"] = ReadBook($"dive {expected}1") }));
        Assert.NotEmpty(judge.Judge(new Dictionary<string, LogBookState> { ["A"] = ReadBook($"dive {(isDelivered ? "a" : "b")}1") }));
    }

    /// <summary>The note may have got as far as the cloud, with its time, before the machine forgot it.</summary>
    [Theory]
    [InlineData("dive")]
    [InlineData("none")]
    public void A_dive_may_outlive_a_deletion_that_came_before_a_forgotten_note(string has)
    {
        var judge = new SyncJudge();
        judge.Hear(Read("log"));
        judge.Hear(Read("notes 3 a"));
        judge.See("A", ReadBook("dive a3"));
        judge.SeeCloud(ReadBook("dive"));
        judge.SeeAfterLoss("A", ReadBook("dive"));
        judge.Hear(Read("deletion 2"));

        Assert.Empty(judge.Judge(new Dictionary<string, LogBookState> { ["A"] = ReadBook(has) }));
    }

    private static Word Read(string word) => word.Split(' ') switch
    {
        ["log"] => new(Dive, Word.Log, "", Noon, "A") { Copy = Whole },
        ["cut", "log"] => new(Dive, Word.Log, "", Noon.AddSeconds(1), "A") { Copy = Cut },
        ["twin", "log"] => new(Dive, Word.Log, "", Noon, "B") { Copy = Twin },
        ["deletion", var second] => new(Dive, Word.Deletion, "", At(second), "A") { KnownLog = Whole.Modified },
        ["notes", var second, var text] => new(Dive, Notes, text.Trim('-'), At(second), "A"),
        _ => throw new FormatException(word),
    };

    private static LogBookState ReadBook(string text)
    {
        if (text == "none") return LogBookState.Empty;
        var log = text.Split(' ')[0] switch { "cut" => Cut, "twin" => Twin, _ => Whole };
        Dictionary<string, TextState> texts = text.Split(' ') is [_, var notes] ? new() { [Notes] = new(notes[..1].Trim('-'), At(notes[1..])) } : [];
        return new() { Dives = new() { [Dive] = new(log, Noon, texts) { Key = Dive } } };
    }

    private static DateTime At(string second) => Noon.AddSeconds(int.Parse(second));
}
