using Avalonia;
using Avalonia.Controls;
using Avalonia.Markup.Xaml.MarkupExtensions;
using Corvane.App.Frames;

namespace Corvane.App.Shell;

/// <summary>
/// What stands beside the log book, at the right edge: the pages of one subject, such as the dive computers, one at a
/// time. A page is a frame of the layer <see cref="FrameLayer.SidePanel"/>; its view names it with <see cref="TitleProperty"/>.
/// </summary>
public sealed partial class SidePanel : Border, IFramePlace
{
    public static readonly AttachedProperty<string> TitleProperty = AvaloniaProperty.RegisterAttached<SidePanel, Control, string>("Title", "");

    private const double UsualWidth = 440;

    private FrameController? _frames;

    public SidePanel()
    {
        (IsVisible, Width) = (false, UsualWidth);
        this[!BackgroundProperty] = new DynamicResourceExtension("FloatingBrush");
    }

    /// <summary>The diver cannot leave the first page by going back, nor close the panel.</summary>
    public bool KeepsFirstPage { get; set; }

    /// <summary>Whether the panel fills the window, as on the phone, where tabs lead away from its first page.</summary>
    public bool IsWhole
    {
        set
        {
            (Width, KeepsFirstPage) = (value ? double.NaN : UsualWidth, value);
            this[!BackgroundProperty] = new DynamicResourceExtension(value ? "PanelBrush" : "FloatingBrush");
            Grid.SetColumn(this, value ? 0 : 1);
            Grid.SetColumnSpan(this, value ? 2 : 1);
            ShowTopPage();
        }
    }

    public static string GetTitle(Control page) => page.GetValue(TitleProperty);

    public static void SetTitle(Control page, string title) => page.SetValue(TitleProperty, title);

    /// <summary>Shows the page on top of the controller's stack from now on.</summary>
    public void Follow(FrameController frames)
    {
        _frames = frames;
        frames.OnFrameOpened += _ => ShowTopPage();
        frames.OnFrameClosed += _ => ShowTopPage();
    }

    /// <summary>Adds a page. The panel's own controls are made with the first one, to save time at the start.</summary>
    public void Add(IFrameDisplay display)
    {
        if (Child is null)
        {
            InitializeComponent();
            Back.Click += (_, _) => GoBack();
            Close.Click += (_, _) => _frames!.CloseEntireStack();
        }

        Pages.Add(display);
    }

    /// <summary>Closes the page on top. Answers whether there was one that may be closed.</summary>
    public bool GoBack()
    {
        if (!IsVisible || (KeepsFirstPage && !Back.IsVisible)) return false;
        _frames!.StackController.LastStackFrame!.GoBack();
        return true;
    }

    private void ShowTopPage()
    {
        if (Child is null) return;
        var stack = _frames!.StackController;
        var page = Pages.Children.OfType<FrameView>().FirstOrDefault(view => view.Frame == stack.LastStackFrame);
        IsVisible = page is not null;
        Back.IsVisible = stack.StackCount > 1;
        Close.IsVisible = !KeepsFirstPage;
        if (page?.Child is { } view) Title[!TextBlock.TextProperty] = view[!TitleProperty];
    }
}
