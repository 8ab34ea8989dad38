using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.LogicalTree;
using Avalonia.Threading;
using Corvane.App.DiveDetails;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveDetails;

public sealed class DiveDetailsViewTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly DiveLog _first = Named(StoredDives.Of(SampleDives.TrimixWreck()), "Ines, Tomasz");
    private readonly DiveLog _second = Named(StoredDives.Of(SampleDives.RebreatherWall()), "Ann Lee");
    private readonly MemoryCache _cache;
    private readonly DiveDetailsView _view = new();
    private readonly Window _window;

    public DiveDetailsViewTests()
    {
        _cache = new MemoryCache(_first, _second);
        _view.Connect(new DetailServices(_cache, new Suggestions(_cache)));
        _window = new Window { Width = 620, Height = 420, Content = new Border { Classes = { "panel" }, Child = _view } };
        _window.Show();
    }

    public void Dispose()
    {
        _window.Close();
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void Pictures()
    {
        _view.HideDisplay();
        Picture.Save(_window, "details-none");
        _view.DisplayDives([_first]);
        var tabs = _view.FindControl<TabControl>("Tabs")!;
        for (var i = 0; i < tabs.ItemCount; i++)
        {
            tabs.SelectedIndex = i;
            Dispatcher.UIThread.RunJobs();
            Picture.Save(_window, $"details-{i}");
        }
    }

    [AvaloniaFact]
    public void Going_through_every_field_of_two_dives_changes_neither()
    {
        _view.DisplayDives([_first, _second]);
        var tabs = _view.FindControl<TabControl>("Tabs")!;
        for (var i = 0; i < tabs.ItemCount; i++)
        {
            tabs.SelectedIndex = i;
            for (var stop = 0; stop < 20; stop++) _window.Press(Key.Tab);
        }

        _view.HideDisplay();
        Assert.Empty(_cache.Saved);
    }

    [AvaloniaFact]
    public void A_typed_name_goes_to_both_dives_and_before_others_are_shown()
    {
        _view.DisplayDives([_first, _second]);
        var buddy = Field(nameof(DiveLogDetails.Buddy));
        buddy.Focus();
        buddy.SelectAll();
        _window.KeyTextInput("Mia");
        _view.DisplayDives([_second]);
        Assert.Equal(("Mia", "Mia"), (_first.DiveLogDetails.Buddy.Value, _second.DiveLogDetails.Buddy.Value));
    }

    [AvaloniaFact]
    public async Task Earlier_texts_are_offered_and_taken_with_the_keyboard()
    {
        await Task.Delay(500);
        _view.DisplayDives([_second]);
        var buddy = Field(nameof(DiveLogDetails.Buddy));
        buddy.Focus();
        buddy.SelectAll();
        _window.KeyTextInput("tom");
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, "details-suggestions");
        _window.Press(Key.Down, Key.Enter);
        Assert.Equal("Ines, Tomasz", _second.DiveLogDetails.Buddy.Value);

        buddy.SelectAll();
        _window.KeyTextInput("ann");
        _window.Press(Key.Down, Key.Escape);
        Assert.Equal("ann", buddy.Text);
    }

    private DetailText Field(string name) => _view.GetLogicalDescendants().OfType<DetailText>().First(field => field.Field == name);

    private static DiveLog Named(DiveLog dive, string buddy)
    {
        dive.DiveLogDetails.Buddy = new XMLNode(buddy);
        dive.DiveLogDetails.Location = new XMLNode("North Bay");
        dive.DiveLogDetails.Site = new XMLNode("Anvil Wall");
        dive.DiveLogDetails.Notes = new XMLNode("Down the chimney at the second ledge, thermocline at 34 m. Two eagle rays passed under us at the first switch.");
        return dive;
    }
}
