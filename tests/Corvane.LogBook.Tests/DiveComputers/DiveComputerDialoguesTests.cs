using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveComputerDialoguesTests : IDisposable
{
    private readonly ScriptedPorts _diver = new();

    public void Dispose() => _diver.Dispose();

    [Theory]
    [InlineData(0, "Done", "Done")]
    [InlineData(1, "Could not connect to the dive computer.", "Could not connect")]
    [InlineData(51, "The dive computer could not do what was asked.\n\nThe transfer", "The dive computer could not do what was asked.\n\nThe transfer")]
    [InlineData(135, "PAIRING_LOST", "PAIRING_LOST")]
    [InlineData(12345, "a message", "a message")]
    public void A_code_has_its_text_or_else_that_of_the_message(int code, string text, string shortText)
    {
        Assert.StartsWith(text, LanguageBTErrorMessageFriendly.GetErrorMessage(code, "a message"));
        Assert.StartsWith(shortText, LanguageBTErrorMessageFriendly.GetShortErrorMessage(code, "a message"));
    }

    [Theory]
    [InlineData(7, null, "[7] ")]
    [InlineData(7, "The link said no.", "[7] The link said no.")]
    [InlineData(135, "PAIRING_LOST", "[135] PAIRING_LOST")]
    [InlineData(135, "<color=red>Lorrin", "[135] PAIRING_LOST\n\n<color=red>Lorrin")]
    public async Task An_error_shows_its_code_and_the_message_when_that_says_more(int code, string? message, string text)
    {
        await DiveComputerDialogues.ShowErrorDialogue(code, message);
        Assert.Equal(text, DisplayText.Plain(Assert.Single(_diver.Alerts).Text));
    }

    [Fact]
    public async Task Whoever_cannot_connect_finds_help_and_the_address_of_support()
    {
        _diver.Answers.Enqueue(AlertAnswer.Dismissed);
        await DiveComputerDialogues.ShowTurnOnBluetooth();
        Assert.Equal("common/troubleshooting", _diver.Alerts[1].Title);
        Assert.Single(_diver.Alerts[1].Links!).Value();
        Assert.Contains("Which%20dive%20computer", Assert.Single(_diver.Addresses));
    }
}
