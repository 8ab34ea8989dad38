/*
 * Checks the alerts for errors: their texts, the links in them, and the mails to support that they
 * can start. ScriptedPorts stands in for the dialogs and the mail program; it takes its answers
 * from a queue and records alerts and addresses, so a test sets the answer first and looks at the
 * records afterwards.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class ApplicationDialoguesTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();

    /// <summary>
    /// Takes the helpers down in the reverse of the order in which the fields set them up.
    /// </summary>
    public void Dispose()
    {
        _ports.Dispose();
        _log.Dispose();
        _settings.Dispose();
    }

    [Theory]
    [InlineData(AlertAnswer.Affirmed, 1)]
    [InlineData(AlertAnswer.Closed, 0)]
    public async Task A_critical_error_is_logged_and_mailed_when_the_diver_wants_it(AlertAnswer answer, int mails)
    {
        _ports.Answers.Enqueue(answer);
        var confirmed = 0;
        await ApplicationDialogues.ShowCriticalError(ApplicationSystem.Sync, new IOException("No space."), 11, () => confirmed++);

        Assert.True(Assert.Single(_ports.Alerts).Modal);
        Assert.Contains(_log.Lines, line => line.Contains("Critical Error at system Sync [11]") && line.Contains("No space."));
        // Mail and callback go together: both happen once on Affirmed and not at all on Closed.
        Assert.Equal((mails, mails), (_ports.Addresses.Count, confirmed));
        Assert.All(_ports.Addresses, mail => Assert.Contains(Uri.EscapeDataString("Error[11]"), mail));
    }

    /// <summary>
    /// The first alert has only a link to the inner exception; following it opens the second alert.
    /// Plain must give back the colour tags of the message as text, which shows that they were not
    /// taken for markup.
    /// </summary>
    [Fact]
    public async Task The_inner_failure_stands_behind_a_link_and_is_shown_as_it_is_written()
    {
        await ApplicationDialogues.ShowErrorException(new IOException("Import", new IOException("<color=red>dive.db</color>")));

        var (phrase, show) = Assert.Single(_ports.Alerts[0].Links!);
        Assert.EndsWith(phrase, _ports.Alerts[0].Text);
        show();
        Assert.Equal("Error: <color=red>dive.db</color>", DisplayText.Plain(_ports.Alerts[1].Text));
    }

    [Fact]
    public async Task Endless_messages_are_cut()
    {
        // One character over the limit of 2,000 is enough to be cut.
        await CommonFileDialogues.ShowFailedAlert(new string('a', 2001), "common/error", "");

        Assert.StartsWith(new string('a', 2000) + "... message truncated", _ports.Alerts[0].Text);
    }

    [Theory]
    [InlineData("UDDF_UNSUPORTED_VERSION", "This file is written in UDDF 2.2.0. Export your dives as UDDF 3 instead.")]
    [InlineData("IMPORT_DB_ERROR", "The file could not be imported completely. It is unchanged, so you can try again.")]
    [InlineData("SOMETHING_ELSE", "SOMETHING_ELSE")]
    public async Task An_error_code_of_a_file_has_its_own_text(string code, string text)
    {
        // The exception's message is the code that selects the text, and its "info" entry supplies
        // the version in the first case. An unknown code is shown as it stands. The path follows
        // after an empty line.
        await CommonFileDialogues.ShowErrorException("/x/a.uddf", new InvalidDataException(code) { Data = { ["info"] = "2.2.0" } });
        Assert.Equal($"{text}\n\n/x/a.uddf", Assert.Single(_ports.Alerts).Text);
        Assert.Null(_ports.Alerts[0].Links);
    }

    [Fact]
    public void Phrases_in_mail_tags_write_to_support()
    {
        var alert = new Alert("Read <url=\"https://corvane.example\">this</url> or ask <mail=\"x\">support</mail>.").WithSupportLinks("Which dive computer?");

        // Single also proves that the phrase in the url tag gets no link here.
        var (phrase, write) = Assert.Single(alert.Links!);
        Assert.Equal("support", phrase);
        write();
        Assert.Contains("body=Which%20dive%20computer%3F", Assert.Single(_ports.Addresses));
    }
}
