using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Cards;
using Corvane.App.DiveTable;
using Corvane.App.Start;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.TestKit;

namespace Corvane.App.Tests.Cards;

/// <summary>The dive list with its other face.</summary>
public sealed class DiveCardsTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly SelectionState _selection = new();
    private readonly MemoryCache _cache = new(WithProfiles(DivingLife.Of(348)));
    private readonly DiveListRows _rows;
    private readonly DesktopDiveList _list = new();
    private readonly Window _window;

    public DiveCardsTests()
    {
        MachinePorts.MainLoop = new WindowMainLoop();
        _rows = new DiveListRows(_cache, _selection);
        _list.Initialize(_cache, _selection, _rows);
        _window = new Window { Width = 720, Height = 420, Content = _list };
        _window.Show();
        _window.Click(Find<Button>("Face"));
    }

    private DiveFeedWindowController Feed => _list.GetVisualDescendants().OfType<DiveFeedWindowController>().Single();

    /// <summary>Number and look of each card on screen, from the top.</summary>
    private List<(int Number, bool IsChosen)> Shown
    {
        get
        {
            Dispatcher.UIThread.RunJobs();
            return [.. CardsOnScreen.Select(card => (NumberOf(card), card.Classes.Contains("chosen")))];
        }
    }

    private IEnumerable<ListBoxItem> CardsOnScreen
    {
        get
        {
            var list = Feed.FindControl<ListBox>("List")!;
            return list.GetRealizedContainers().Cast<ListBoxItem>().Where(IsWhole).OrderBy(card => card.Bounds.Y);

            bool IsWhole(ListBoxItem card) => card.TranslatePoint(default, list) is { Y: >= 0 and var top } && top + card.Bounds.Height <= list.Bounds.Height + 8;
        }
    }

    public void Dispose()
    {
        _window.Close();
        _rows.Dispose();
        MachinePorts.MainLoop = _formerLoop;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public async Task Pictures()
    {
        foreach (var type in Enum.GetValues<DiveCardType>())
        {
            Feed.DiveListType = type;
            Click(2);
            Assert.Contains((2, true), Shown);
            await Task.Delay(3000);
            Dispatcher.UIThread.RunJobs();
            Picture.Save(_window, $"dive-cards-{type}".ToLowerInvariant());
        }
    }

    private static DiveLog[] WithProfiles(DiveLog[] dives)
    {
        var samples = StoredDives.Of(SampleDives.TrimixWreck()).DiveLogSamples;
        foreach (var dive in dives) dive.DiveLogSamples = samples;
        return dives;
    }

    private static int NumberOf(ListBoxItem card) => ((DiveCardViewModel)card.DataContext!).Row.DiveNumber;

    private void Click(int number, RawInputModifiers modifiers = RawInputModifiers.None)
    {
        Dispatcher.UIThread.RunJobs();
        var card = CardsOnScreen.Single(card => NumberOf(card) == number);
        var point = card.TranslatePoint(new Rect(card.Bounds.Size).Center, _window)!.Value;
        _window.MouseDown(point, MouseButton.Left, modifiers);
        _window.MouseUp(point, MouseButton.Left, modifiers);
    }

    private T Find<T>(string name) where T : Control => _list.FindControl<T>(name)!;
}
