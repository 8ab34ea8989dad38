/*
 * Finds the term behind a text that is clicked in the window, and shows it with its translations.
 * While the tool is attached, a transparent border lies over the window and takes the clicks. Pick
 * stores the text block and the result of the lookup, and Refresh writes the labels from these,
 * the current language and the state of the language cycle. Picking, the buttons for the cycle and
 * the translations, and a change of language all end in Refresh.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.LogicalTree;
using Avalonia.Media;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Start;
using Corvane.LogBook.Support;

namespace Corvane.App.Support;

/// <summary>Says which term is behind a text, for translators. While texts can be picked, a click picks one and does nothing else.</summary>
public sealed partial class LocalizationSpyUi : StackPanel
{
    /// <summary>Catches the clicks that pick a text. It lies over the whole window except the support tools.</summary>
    private readonly Border _catcher = new() { Background = Brushes.Transparent, Cursor = new(StandardCursorType.Cross) };
    private TextBlock? _picked;
    /// <summary>
    /// Null also when a text was picked but no term was found for it. The place of the text is
    /// still shown then, from the picked control.
    /// </summary>
    private SpiedText? _text;

    public LocalizationSpyUi()
    {
        InitializeComponent();
        EnableRaycast.IsChecked = true;
        // A hidden border takes no clicks, so the window can be used as usual while picking is
        // off.
        EnableRaycast.IsCheckedChanged += (_, _) => _catcher.IsVisible = EnableRaycast.IsChecked == true;
        _catcher.PointerPressed += (_, e) => Pick(e.GetPosition(_catcher));
        ScreenShot.Click += (_, _) => TakeScreenShot();
        Cycle.Click += (_, _) =>
        {
            if (LanguageCycle.IsRunning) LanguageCycle.Stop();
            else LanguageCycle.Start(3);
            Refresh();
        };
        AllLocalized.Click += (_, _) =>
        {
            Translations.IsVisible = !Translations.IsVisible;
            Refresh();
        };
        Refresh();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        LocalizeHelper.LanguageChanged += Refresh;
        // The tool must lie in a ToolWindow that is itself a child of a panel, as SupportWindow
        // arranges it; anything else throws here.
        var place = (Panel)this.FindLogicalAncestorOfType<ToolWindow>()!.Parent!;
        // Later children lie on top. With the content at 0 and tools at 1 and 2, the border goes
        // in at 1: above the content, below both tools.
        place.Children.Insert(place.Children.IndexOf(place.Children.First(part => part is ToolWindow)), _catcher);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        // LocalizeHelper would otherwise keep the tool alive and refresh it after it is closed.
        LocalizeHelper.LanguageChanged -= Refresh;
        // The window may be closing, which fails if a part goes missing meanwhile.
        Dispatcher.UIThread.Post(() => (_catcher.Parent as Panel)?.Children.Remove(_catcher));
    }

    /// <summary>Names the control and those around it, innermost first.</summary>
    private static string GetNamePath(Control control, int levels)
        => string.Join('.', control.GetSelfAndLogicalAncestors().OfType<Control>().Take(levels).Select(part => part.Name ?? part.GetType().Name));

    private static string LayoutLine(string label, string? value) => $"{label}: {value}";

    private void Pick(Point point)
    {
        var window = (Visual)_catcher.Parent!;
        // The border itself lies under every click, so it is left out of the search. The uppermost
        // text block at the point is taken.
        var text = window.GetVisualsAt(point, visual => visual != _catcher).OfType<TextBlock>().FirstOrDefault();
        // A click beside any text keeps the former pick.
        if (text is null) return;
        (_picked, _text) = (text, LocalizationSpy.AttemptReverseLookup((text.Inlines is { Count: > 0 } runs ? runs.Text : text.Text) ?? ""));
        if (_text is not null) LogManager.Trace(_text.ToString(), LogManager.LOGLEVEL.GENERAL);
        Refresh();
    }

    private void Refresh()
    {
        CycleState.Text = $"Cycle[{(LanguageCycle.IsRunning ? "ON" : "OFF")}] [{LocalizeHelper.CurrentLanguage}]";
        Cycle.Content = LanguageCycle.IsRunning ? "Stop" : "Start";
        // Missing values leave only the label, so the lines keep their places whether or not a
        // term was found.
        Facts.Text = string.Join('\n',
            LayoutLine("Language", _text?.Language),
            LayoutLine("Ui", _picked is null ? "" : GetNamePath(_picked, 3)),
            LayoutLine("Term", _text?.Term),
            LayoutLine("English", _text?.English),
            LayoutLine("Localized", _text?.Localized));
        AllLocalized.Content = (Translations.IsVisible ? "Hide" : "Show") + " All Localized";
        Translations.Text = _text is null ? "" : string.Join('\n', LocalizationSpy.GetAllTranslations(_text.Term).Select(text => LayoutLine(text.Language, text.Text)));
    }

    /// <summary>Takes a picture of the window with this tool in it, which tells what the picture is about.</summary>
    private void TakeScreenShot()
    {
        // Without a pick there is nothing to tell about the picture, so none is taken. If saving
        // fails, the path is null and nothing is logged or revealed here.
        if (_picked is null || ScreenShotter.TakePicture((MainWindow)TopLevel.GetTopLevel(this)!) is not { } path) return;
        // The log gets up to 50 levels of names, where the tool shows 3, so that the control can
        // be found from the log alone.
        LogManager.Trace($"{Path.GetFileName(path)}\nTerm: {_text?.Term}\nUI: {GetNamePath(_picked, 50)}\nEnglish: {_text?.English}\nLocalized: {_text?.Localized}", LogManager.LOGLEVEL.GENERAL);
        MachinePorts.FileChoosers.Reveal(path);
    }
}
