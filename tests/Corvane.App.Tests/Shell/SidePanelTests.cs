using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Frames;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Widgets;
using Corvane.LogBook.Start;

namespace Corvane.App.Tests.Shell;

public sealed class SidePanelTests : IDisposable
{
    private readonly MainWindow _window = new() { Width = 640, Height = 400 };
    private readonly Main _main;
    private readonly SidePanel _panel;
    private readonly List<ToggleButton> _buttons;

    public SidePanelTests()
    {
        _main = new Main(_window, new LogBookStart());
        _panel = _window.FindControl<SidePanel>("SidePanel")!;
        var header = _window.FindControl<HeaderMenu>("Header")!;
        header.AddMenu("File", new DeferredFrame(() => Make("File", FrameLayer.Default)));
        header.AddSidePanel("Computers", new DeferredFrame(() => Make("Computers")));
        header.AddSidePanel("Settings", new DeferredFrame(() => Make("Settings")));
        _window.Show();
        _buttons = [.. header.GetVisualDescendants().OfType<ToggleButton>()];
    }

    /// <summary>The title, with an arrow when there is a way back; none when the panel is closed.</summary>
    private string? Panel
    {
        get
        {
            Dispatcher.UIThread.RunJobs();
            var arrow = _panel.FindControl<Button>("Back")!.IsVisible ? "< " : "";
            return _panel.IsVisible ? arrow + _panel.FindControl<TextBlock>("Title")!.Text : null;
        }
    }

    private string Checked => string.Join(',', _buttons.Where(button => button.IsChecked == true).Select(button => button.Content));

    public void Dispose()
    {
        _window.Close();
        _main.Dispose();
    }

    [AvaloniaFact]
    public void Its_button_opens_and_closes_it_and_another_one_takes_its_place()
    {
        _window.Click(_buttons[1]);
        Assert.Equal(("Computers", "Computers"), (Panel, Checked));
        Make("Lorrin").Open();
        _window.Click(_buttons[2]);
        Assert.Equal(("Settings", "Settings"), (Panel, Checked));
        _window.Click(_buttons[2]);
        Assert.Equal((null, ""), (Panel, Checked));
        _window.Click(_buttons[1]);
        _window.Click(_panel.FindControl<Button>("Close")!);
        Assert.Equal((null, ""), (Panel, Checked));
    }

    [AvaloniaFact]
    public void Escape_closes_the_menu_then_goes_back_page_by_page()
    {
        _window.Click(_buttons[1]);
        Make("Lorrin").Open();
        _window.Click(_buttons[0]);
        Assert.Equal(("< Lorrin", "File,Computers"), (Panel, Checked));
        _window.Press(Key.Escape);
        Assert.Equal(("< Lorrin", "Computers"), (Panel, Checked));
        _window.Press(Key.Escape);
        Assert.Equal("Computers", Panel);
        _window.Press(Key.Escape);
        Assert.Equal((null, ""), (Panel, Checked));
    }

    [AvaloniaFact]
    public void The_keyboard_goes_into_the_panel_and_back_to_where_it_was()
    {
        _buttons[1].Focus(NavigationMethod.Tab);
        _window.Press(Key.Enter);
        _window.Press(Key.Tab);
        Assert.Equal("Computers", (_window.FocusManager!.GetFocusedElement() as Button)?.Content);
        Make("Lorrin").Open();
        _window.Press(Key.Tab);
        _window.Press(Key.Escape);
        Assert.Equal("Computers", (_window.FocusManager!.GetFocusedElement() as Button)?.Content);
        _window.Press(Key.Escape);
        Assert.Equal(_buttons[1], _window.FocusManager!.GetFocusedElement());
    }

    [AvaloniaFact]
    public void The_log_book_stays_usable_and_notices_come_beside_the_panel()
    {
        var clicks = 0;
        var logBook = _window.FindControl<LogBookScreen>("LogBook")!;
        logBook.Background = Brushes.Black;
        logBook.PointerPressed += (_, _) => clicks++;
        _window.Click(_buttons[1]);
        _window.Click(new Point(100, 300));
        Assert.Equal((1, "Computers"), (clicks, Panel));

        var notice = _window.FindControl<NotificationController>("Toasts")!.Show("12 dives have arrived from a dive computer with a long name");
        Dispatcher.UIThread.RunJobs();
        Assert.True(Right(notice.FindAncestorOfType<NotificationController>()!) <= 200);
        Assert.Equal(640, Right(_panel));

        double Right(Control control) => control.TranslatePoint(new Point(control.Bounds.Width, 0), _window)!.Value.X;
    }

    [AvaloniaFact]
    public void A_menu_lies_over_the_notices()
    {
        _window.Click(_buttons[1]);
        var notice = _window.FindControl<NotificationController>("Toasts")!.Show("Update firmware");
        // It need not slide in.
        notice.Transitions = [];
        notice.Classes.Add("here");
        Dispatcher.UIThread.RunJobs();
        var place = notice.TranslatePoint(new Point(notice.Bounds.Width / 2, notice.Bounds.Height / 2), _window)!.Value;
        Assert.True(IsSeen(notice));

        _window.Click(_buttons[0]);
        var menu = _window.GetVisualDescendants().OfType<Button>().Single(button => button is not ToggleButton && Equals(button.Content, "File"));
        (menu.Margin, menu.Width, menu.Height) = (default, 300, 300);
        Assert.True(IsSeen(menu));

        bool IsSeen(Visual control)
        {
            // The window knows what lies where once that is drawn.
            for (var frame = 0; frame < 3; frame++)
            {
                Dispatcher.UIThread.RunJobs();
                AvaloniaHeadlessPlatform.ForceRenderTimerTick();
            }

            return _window.InputHitTest(place) is Visual seen && (seen == control || control.IsVisualAncestorOf(seen));
        }
    }

    [AvaloniaFact]
    public void The_keyboard_passes_over_what_the_panel_covers()
    {
        var fields = new StackPanel { Orientation = Orientation.Horizontal };
        fields.Children.AddRange(new[] { "seen", "covered", "covered too" }.Select(name => new Button { Content = name, Width = 200 }));
        _window.FindControl<LogBookScreen>("LogBook")!.Content = fields;
        _window.Click(_buttons[1]);
        fields.Children[0].Focus(NavigationMethod.Tab);
        var way = new List<object?>();
        foreach (var modifiers in new[] { RawInputModifiers.None, RawInputModifiers.Shift })
        {
            for (var presses = 0; presses < 3; presses++)
            {
                _window.Press(Key.Tab, modifiers);
                way.Add((_window.FocusManager!.GetFocusedElement() as ContentControl)?.Content);
            }
        }

        Assert.DoesNotContain("covered", way);
        Assert.DoesNotContain("covered too", way);
        Assert.Equal("seen", way[^1]);
    }

    private Frame Make(string name, FrameLayer layer = FrameLayer.SidePanel)
    {
        var isPage = layer == FrameLayer.SidePanel;
        var page = new Button { Content = name, VerticalAlignment = VerticalAlignment.Top };
        SidePanel.SetTitle(page, name);
        var view = new FrameView(new FrameTemplate(() => page) { Layer = layer, IsStackable = isPage, EscapeClosesFrame = !isPage, DestroyOnClose = true }, name);
        _window.Add(view);
        FrameRegistrar.Register(view.Frame);
        return view.Frame;
    }
}
