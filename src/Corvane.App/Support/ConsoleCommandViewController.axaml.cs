/*
 * Lists the support commands, runs those that are chosen or typed, and shows the entries of
 * ConsoleHost while the page is attached. Init must run before a line is typed, since RunTypedLine
 * uses the functions it stores. A new entry takes two steps: Add queues it on the caller's thread,
 * and ShowNewEntries later moves the whole queue into the visible list on the UI thread.
 */
using Avalonia;
using Avalonia.Collections;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Rendering;
using Avalonia.Threading;
using Corvane.App.Widgets;
using Corvane.LogBook.Support;

namespace Corvane.App.Support;

/// <summary>The support tools: their commands, and below them the application's log and a line to type a command.</summary>
public sealed partial class ConsoleCommandViewController : UserControl
{
    private readonly AvaloniaList<string> _entries = [];
    /// <summary>
    /// Shared between threads, so it is touched only under a lock on itself. The visible list needs
    /// none, as it changes on the UI thread alone.
    /// </summary>
    private readonly Queue<string> _newEntries = new();
    private CVConsoleFunctions? _functions;

    public ConsoleCommandViewController()
    {
        InitializeComponent();
        Log.ItemsSource = _entries;
        Commands.FilterFunction = FilterFunction;
        ShareLogs.Click += (_, _) => _ = ApplicationDialogues.Guard(async () => CVCConsoleCommands.ShareFullLog());
        // The exclusive or flips just this one flag and leaves other overlays as they are.
        FrameTimes.Click += (_, _) => TopLevel.GetTopLevel(this)!.RendererDiagnostics.DebugOverlays ^= RendererDebugOverlays.Fps;
        Line.KeyDown += RunTypedLine;
    }

    /// <summary>Lists the commands. The list needs no update, since the page closes when another account is opened.</summary>
    public void Init(CVConsoleFunctions functions)
    {
        _functions = functions;
        Commands.Items =
        [
            .. functions.CollectCommands().Select(command => new SelectViewContent
            {
                Id = command.Command,
                Label = command.Command,
                Value = command.Description,
                Action = () => _ = functions.Choose(command),
            }),
        ];
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        // The setting belongs to the window and outlasts the page, so the button has to read it
        // anew.
        FrameTimes.IsChecked = TopLevel.GetTopLevel(this)!.RendererDiagnostics.DebugOverlays.HasFlag(RendererDebugOverlays.Fps);
        // Subscribing before the entries are read keeps one that arrives in between from being
        // missed.
        ConsoleHost.EntryAdded += Add;
        // The same page can be attached again, and its former entries would then be listed twice.
        _entries.Clear();
        _entries.AddRange(ConsoleHost.GetEntries());
        // Background priority lets the layout of the new rows go first, so that the end is known
        // when the log scrolls.
        Dispatcher.UIThread.Post(ScrollToEnd, DispatcherPriority.Background);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        // Otherwise ConsoleHost would keep hold of the page and go on filling its queue.
        ConsoleHost.EntryAdded -= Add;
    }

    private IReadOnlyList<object> FilterFunction(string filter) =>
    [
        .. Commands.Items.Cast<SelectViewContent>().Where(row =>
            row.Label.Contains(filter, StringComparison.OrdinalIgnoreCase) || row.Value.Contains(filter, StringComparison.OrdinalIgnoreCase)),
    ];

    private void RunTypedLine(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.Enter) return;
        e.Handled = true;
        var line = Line.Text ?? "";
        Line.Clear();
        _ = _functions!.RunLine(line);
    }

    /// <summary>
    /// Adds an entry to the log on the page. Can be called from any thread. Entries that come in one go are shown together.
    /// </summary>
    private void Add(string entry)
    {
        lock (_newEntries)
        {
            _newEntries.Enqueue(entry);
            // Only the entry that finds the queue empty posts an update. If three come before the
            // UI thread gets to it, the counts are 1, 2 and 3, and one update shows them all.
            if (_newEntries.Count == 1) Dispatcher.UIThread.Post(ShowNewEntries, DispatcherPriority.Background);
        }
    }

    private void ShowNewEntries()
    {
        lock (_newEntries)
        {
            _entries.AddRange(_newEntries);
            _newEntries.Clear();
        }

        // The oldest entries stand first and are dropped first: three above the limit removes the
        // first three.
        if (_entries.Count > ConsoleHost.MostEntries) _entries.RemoveRange(0, _entries.Count - ConsoleHost.MostEntries);
        ScrollToEnd();
    }

    private void ScrollToEnd() => (Log.Scroll as ScrollViewer)?.ScrollToEnd();
}
