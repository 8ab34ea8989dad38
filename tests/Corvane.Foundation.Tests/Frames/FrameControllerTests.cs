using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class FrameControllerTests : IFrameTemplates, IDisposable
{
    private readonly IFrameTemplates _formerTemplates = MachinePorts.FrameTemplates;
    private readonly CapturedLog _captured = new();
    private readonly FrameController _frames = new();
    private readonly List<string> _log = [];

    public FrameControllerTests() => MachinePorts.FrameTemplates = this;

    Frame? IFrameTemplates.Make(string name, IFramePlace? place) => name == "FAB_Missing" ? null : Make(name, destroyOnClose: name == "FAB_Page");

    public void Dispose()
    {
        _frames.Dispose();
        _captured.Dispose();
        MachinePorts.FrameTemplates = _formerTemplates;
    }

    [Fact]
    public void A_covered_frame_is_hidden_and_shown_again_when_the_one_above_closes()
    {
        var (list, panel) = (Make("list"), Make("panel"));
        list.Open();
        panel.Open();
        Assert.Equal("list shown, list opened, panel shown, list hidden, panel opened", TakeLog());

        panel.Close();
        Assert.Equal("list shown, panel hidden, panel closed", TakeLog());

        panel.Close();
        Assert.Equal("", TakeLog());
    }

    [Fact]
    public void Opening_a_covered_frame_closes_all_above_it_top_first()
    {
        var frames = new[] { Make("a"), Make("b"), Make("c") };
        foreach (var frame in frames) frame.Open();
        _log.Clear();

        frames[0].Open();

        Assert.Equal("a shown, c hidden, c closed, b hidden, b closed, a shown, a opened", TakeLog());
        Assert.Equal("StackSize[1]\nStack[\na,]", _frames.StackController.StackInfoString());
    }

    [Fact]
    public void Closing_a_frame_in_the_middle_closes_those_above_it_too()
    {
        var frames = new[] { Make("a"), Make("b"), Make("c") };
        foreach (var frame in frames) frame.Open();
        _log.Clear();

        frames[1].Close();

        Assert.Equal("a shown, c hidden, c closed, b hidden, b closed", TakeLog());
    }

    [Fact]
    public void Closing_the_whole_stack_shows_nothing_again()
    {
        foreach (var name in "abc") Make(name.ToString()).Open();
        _log.Clear();

        _frames.CloseEntireStack();

        Assert.Equal("c hidden, c closed, b hidden, b closed, a hidden, a closed", TakeLog());
        _frames.CloseEntireStack();
        Assert.Equal("", TakeLog());
    }

    [Fact]
    public void A_frame_put_below_the_others_is_where_going_back_ends_and_can_leave_them_open()
    {
        var (settings, more) = (Make("settings"), Make("more"));
        settings.Open();
        more.OpenBelow();
        more.OpenBelow();
        Assert.Equal((true, false, 2), (settings.IsVisible(), more.IsVisible(), _frames.StackController.StackCount));
        more.CloseBelow();
        Assert.Equal((true, false, 1), (settings.IsVisible(), more.IsOpen(), _frames.StackController.StackCount));

        more.OpenBelow();
        settings.Close();
        Assert.True(more.IsVisible());
        more.CloseBelow();
        Assert.Equal((false, 0), (more.IsVisible(), _frames.StackController.StackCount));
    }

    [Fact]
    public void A_frame_outside_the_stack_leaves_the_stack_alone()
    {
        var (list, menu) = (Make("list"), Make("menu", stackable: false));
        list.Open();
        menu.Open();

        Assert.True(list.IsVisible() && menu.IsVisible());
        Assert.Equal(1, _frames.StackController.StackCount);
    }

    [Fact]
    public void Escape_closes_what_was_visible_when_it_was_pressed_and_not_what_that_uncovers()
    {
        var (list, panel, menu) = (Make("list"), Make("panel"), Make("menu", stackable: false));
        list.Open();
        panel.Open();
        menu.Open();

        Assert.True(_frames.Escape());

        Assert.Equal((true, false, false), (list.IsOpen(), panel.IsOpen(), menu.IsOpen()));
        list.EscapeClosesFrame = false;
        Assert.False(_frames.Escape());
        Assert.True(list.IsOpen());
    }

    [Fact]
    public void A_frame_that_is_destroyed_on_closing_is_built_anew_and_others_keep_their_view()
    {
        var page = new DeferredFrame(() => FrameInstantiator.Load("FAB_Page"));
        var list = new DeferredFrame(() => FrameInstantiator.Load("FAB_List"));
        Assert.False(page.IsOpen());

        foreach (var (view, isKept) in new[] { (page, false), (list, true) })
        {
            view.Open();
            var first = view.Frame;
            Assert.True(view.IsOpen());
            _frames.CloseEntireStack();
            Assert.False(view.IsOpen());
            view.Open();
            Assert.Equal(isKept, first == view.Frame);
        }

        Assert.Null(FrameInstantiator.Load("FAB_Missing"));
    }

    [Fact]
    public void A_screen_is_found_by_its_controller_and_loaded_only_when_it_is_missing()
    {
        Assert.False(_frames.TryGet<FakeScreen>(out _, out _));
        Assert.True(_frames.TryGetOrLoad<FakeScreen>("FAB_List", out var first, out var screen));
        Assert.True(_frames.TryGetOrLoad<FakeScreen>("FAB_List", out var second, out _));
        Assert.Same(first, second);
        Assert.Equal("FAB_List", screen.Name);
        Assert.False(_frames.TryGetOrLoad<FrameControllerTests>("FAB_List", out _, out _));
    }

    [Fact]
    public void A_failing_listener_does_not_stop_the_closing()
    {
        var (list, panel) = (Make("list"), Make("panel"));
        list.Open();
        panel.Open();
        panel.OnClosed += () => throw new InvalidOperationException();
        var closed = 0;
        _frames.OnFrameClosed += _ => throw new InvalidOperationException();
        _frames.OnFrameClosed += _ => closed++;

        list.Close();

        Assert.Equal(2, closed);
        Assert.False(list.IsVisible());
    }

    private Frame Make(string name, bool stackable = true, bool destroyOnClose = false)
    {
        var frame = new Frame(name, new FakeScreen(name)) { IsStackable = stackable, DestroyOnClose = destroyOnClose };
        frame.OnShow += () => _log.Add(name + " shown");
        frame.OnHide += () => _log.Add(name + " hidden");
        frame.OnOpened += () => _log.Add(name + " opened");
        frame.OnClosed += () => _log.Add(name + " closed");
        FrameRegistrar.Register(frame);
        return frame;
    }

    private string TakeLog()
    {
        var text = string.Join(", ", _log);
        _log.Clear();
        return text;
    }

    private sealed class FakeScreen(string name) : IFrameDisplay
    {
        public string Name => name;
        public bool IsVisible { get; private set; }
        public bool IsOnScreen => IsVisible;
        public IEnumerable<object> Controllers => [this];

        public void Show() => IsVisible = true;

        public void Hide() => IsVisible = false;

        public void EnableBackButtons(bool enable, bool show)
        {
        }

        public void Remove()
        {
        }
    }
}
