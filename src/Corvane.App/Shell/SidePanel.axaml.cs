using Avalonia;
using Avalonia.Controls;
using Corvane.App.Frames;

namespace Corvane.App.Shell;

/// <summary>
/// What stands beside the log book, at the right edge: the pages of one subject, such as the dive computers, one at a
/// time. A page is a frame of the layer <see cref="FrameLayer.SidePanel"/>; its view names it with <see cref="TitleProperty"/>.
/// </summary>
public sealed partial class SidePanel : UserControl, IFramePlace
{
    public static readonly AttachedProperty<string> TitleProperty = AvaloniaProperty.RegisterAttached<SidePanel, Control, string>("Title", "");

    private FrameStackController? _pages;

    public SidePanel()
    {
        InitializeComponent();
        Back.Click += (_, _) => GoBack();
    }

    public static string GetTitle(Control page) => page.GetValue(TitleProperty);

    public static void SetTitle(Control page, string title) => page.SetValue(TitleProperty, title);

    /// <summary>The pages lie on the controller's stack.</summary>
    public void Follow(FrameController frames)
    {
        _pages = frames.StackController;
        frames.OnFrameOpened += _ => ShowTopPage();
        frames.OnFrameClosed += _ => ShowTopPage();
        Close.Click += (_, _) => frames.CloseEntireStack();
    }

    public void Add(IFrameDisplay display) => Pages.Add(display);

    /// <summary>To the page below, or away from the first one. Answers whether there was a page.</summary>
    public bool GoBack()
    {
        if (!IsVisible) return false;
        _pages!.LastStackFrame!.GoBack();
        return true;
    }

    private void ShowTopPage()
    {
        var page = Pages.Children.OfType<FrameView>().FirstOrDefault(view => view.Frame == _pages!.LastStackFrame);
        IsVisible = page is not null;
        Back.IsVisible = _pages!.StackCount > 1;
        if (page?.Child is { } view) Title[!TextBlock.TextProperty] = view[!TitleProperty];
    }
}
