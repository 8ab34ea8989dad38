/*
 * Shows the command queue of one dive computer, with the first task in a progress bar and the
 * others as rows that are rebuilt at each refresh. Follow ties the bar to the agent, and Refresh
 * then fills bar and rows from one task list. The page is over once the agent is disconnected or
 * its queue has no current command.
 */
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Layout;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;
using Material.Icons;
using Material.Icons.Avalonia;

namespace Corvane.App.DiveComputers;

/// <summary>
/// The page with what a dive computer is doing and what waits to be done. Each can be cancelled. The page closes when all is done.
/// </summary>
public sealed partial class DiveComputerUpcomingQueueDisplay : DiveComputerPage
{
    public DiveComputerUpcomingQueueDisplay() => InitializeComponent();

    protected override bool IsOver => !Agent.IsConnected || Agent.DCCommandQ.CurrentCommand() is null;

    protected override void Follow()
    {
        base.Follow();
        // Has to come before Running.Show, which reads the progress from the agent set here.
        Running.Follow(Agent);
    }

    protected override void Refresh()
    {
        var tasks = DiveComputerTask.GetAll(Agent.DCCommandQ);
        // Needs at least one task, as an empty list would throw here. IsOver covers the empty
        // queue.
        Running.Show(tasks[0]);
        Waiting.Children.Clear();
        Waiting.Children.AddRange(tasks.Skip(1).Select(MakeRow));
    }

    private static DockPanel MakeRow(DiveComputerTask task)
    {
        var cancel = new Button
        {
            Classes = { "quiet" },
            Content = new MaterialIcon { Kind = MaterialIconKind.Close },
            [!AutomationProperties.NameProperty] = Term.Binding("common/cancel"),
            [!ToolTip.TipProperty] = Term.Binding("common/cancel"),
            [DockPanel.DockProperty] = Avalonia.Controls.Dock.Right,
        };
        cancel.Click += (_, _) => task.Cancel!();
        var state = new TextBlock
        {
            Classes = { "quiet" },
            Text = LocalizeHelper.Get("common/pending"),
            VerticalAlignment = VerticalAlignment.Center,
            [DockPanel.DockProperty] = Avalonia.Controls.Dock.Right,
        };
        // The order makes the layout: cancel docks at the outer right, state to its left, and the
        // text, being last, fills the rest.
        return new DockPanel { HorizontalSpacing = 8, Children = { cancel, state, new TextBlock { Text = task.Text, VerticalAlignment = VerticalAlignment.Center } } };
    }
}
