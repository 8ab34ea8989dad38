using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Corvane.App.Frames;
using Corvane.App.Start;

namespace Corvane.App.Tests.Frames;

public sealed class FrameViewTests : IDisposable
{
    private readonly FrameController _frames = new();
    private readonly FramePanel _panel = new();
    private readonly Button _opener = new();
    private readonly MainWindow _window = new();

    public FrameViewTests()
    {
        _window.FrameController = _frames;
        _window.Content = new StackPanel { Children = { _opener, _panel } };
        _window.Show();
        _opener.Focus();
    }

    public void Dispose()
    {
        _window.Close();
        _frames.Dispose();
    }

    [AvaloniaFact]
    public void The_keyboard_goes_into_an_opened_frame_and_back_when_Escape_closes_it()
    {
        var (list, page) = (Make(new TextBox()), Make(new TextBox()));
        list.Open();
        Press(Key.Tab);
        page.Open();
        Press(Key.Tab);
        Assert.True(page.GetController<TextBox>()!.IsFocused);
        Assert.False(list.IsOnScreen());

        Press(Key.Escape);
        Assert.True(list.GetController<TextBox>()!.IsFocused);
        Press(Key.Escape);
        Assert.True(_opener.IsFocused);
    }

    [AvaloniaTheory]
    [InlineData(NavigationMethod.Tab, true)]
    [InlineData(NavigationMethod.Pointer, false)]
    public void Whoever_works_by_keys_sees_where_the_keyboard_is_when_a_frame_has_closed(NavigationMethod way, bool isSeen)
    {
        var frame = Make(new TextBox());
        var opener = new Button();
        ((StackPanel)_window.Content!).Children.Add(opener);
        opener.Focus(way);
        frame.Open();
        Press(Key.Tab);
        Press(Key.Escape);
        Assert.Equal((true, isSeen), (opener.IsFocused, opener.Classes.Contains(":focus-visible")));
    }

    [AvaloniaFact]
    public void A_back_button_tells_the_screen_and_closes_its_frame()
    {
        var back = new Button { Classes = { "back" } };
        var frame = Make(new StackPanel { Children = { back, new Button() } });
        frame.Open();
        var told = false;
        frame.OnBack += () => told = true;

        frame.EnableBackButtons(enable: false, show: true);
        Assert.Equal((false, true), (back.IsEnabled, back.IsVisible));
        frame.EnableBackButtons();
        back.Focus();
        Press(Key.Enter);

        Assert.True(told);
        Assert.False(frame.IsOpen());
    }

    [AvaloniaFact]
    public void A_frame_knows_the_screen_and_its_data_and_leaves_the_window_when_it_is_destroyed()
    {
        var frame = Make(new TextBox { DataContext = "data" }, destroyOnClose: true);
        frame.Open();
        Assert.Equal("data", frame.GetController<string>());
        Assert.Null(frame.GetController<Button>());

        frame.Close();
        Assert.Empty(_panel.Children);
    }

    private Frame Make(Control screen, bool destroyOnClose = false)
    {
        var view = new FrameView(new FrameTemplate(() => screen) { IsStackable = true, DestroyOnClose = destroyOnClose }, "FAB_Test");
        _panel.Add(view);
        FrameRegistrar.Register(view.Frame);
        return view.Frame;
    }

    private void Press(Key key)
    {
        Dispatcher.UIThread.RunJobs();
        _window.KeyPress(key, RawInputModifiers.None, PhysicalKey.None, null);
        _window.KeyRelease(key, RawInputModifiers.None, PhysicalKey.None, null);
        Dispatcher.UIThread.RunJobs();
    }
}
