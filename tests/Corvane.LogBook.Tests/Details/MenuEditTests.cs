using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class MenuEditTests : IDisposable
{
    private readonly DiverWithLogBook _diver = new();

    /// <summary>The open account, for each time that something was saved.</summary>
    private readonly List<string?> _savedIn = [];

    private bool _hasUnsaved = true;
    private bool _canSave = true;

    public void Dispose() => _diver.Dispose();

    [Theory]
    [InlineData(AlertAnswer.Affirmed, "diver")]
    [InlineData(AlertAnswer.Dismissed)]
    public void Who_opens_another_account_is_asked_while_the_former_one_is_open(AlertAnswer answer, params string[] savedIn)
    {
        var edit = Open();
        _diver.Ports.Answers.Enqueue(answer);
        _diver.OpenAccount("another diver");
        Assert.Equal(savedIn, _savedIn);
        _diver.Loop.PumpUntil(edit.Leave());
        Assert.Single(_diver.Ports.Alerts);
    }

    [Fact]
    public void What_cannot_be_saved_is_asked_about_again()
    {
        _canSave = false;
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Loop.PumpUntil(Open().Leave());
        Assert.Equal((2, 3), (_savedIn.Count, _diver.Ports.Alerts.Count));
    }

    [Fact]
    public void Where_nobody_answers_it_is_saved()
    {
        Open();
        _diver.Loop.PumpUntil(MenuEdit.LeaveAll(new CancellationToken(canceled: true)));
        Assert.Equal(["diver"], _savedIn);
    }

    private MenuEdit Open()
    {
        MenuEdit edit = null!;
        edit = new(() => _hasUnsaved ? new Alert("Save it?", Affirmative: "Save") : null, Save, () => _ = edit.Leave());
        return edit;
    }

    private Task<bool> Save()
    {
        _savedIn.Add(_diver.Profile.Session?.Account.Username);
        _hasUnsaved = !_canSave;
        return Task.FromResult(_canSave);
    }
}
