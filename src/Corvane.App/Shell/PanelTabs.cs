using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Corvane.App.Widgets;
using Dock.Model.Controls;

namespace Corvane.App.Shell;

/// <summary>
/// One or more panels in the same place. Each has a tab, which the diver can also drag to move it. The tab of a single panel is
/// only a grip.
/// </summary>
public sealed class PanelTabs : TabControl
{
    private readonly IToolDock _place;

    /// <param name="find">Finds the panel with a key.</param>
    public PanelTabs(IToolDock place, Func<string, LogBookPanel> find)
    {
        DataContext = _place = place;
        Classes.Set("single", place.VisibleDockables!.Count == 1);
        foreach (var tool in place.VisibleDockables)
        {
            var panel = find(tool.Id);
            Items.Add(new TabItem
            {
                DataContext = tool,
                Content = panel,
                [!HeaderedContentControl.HeaderProperty] = panel[!LogBookPanel.TitleProperty],
                [!AutomationProperties.NameProperty] = panel[!LogBookPanel.TitleProperty],
                [!ToolTip.TipProperty] = Term.Binding("layout/how_to_move"),
            });
        }

        SelectedIndex = place.VisibleDockables.IndexOf(place.ActiveDockable!);
    }

    protected override Type StyleKeyOverride => typeof(PanelTabs);

    /// <summary>Lets Dock know which panel the diver has in front.</summary>
    public void TellInFront()
    {
        // Dock may have moved the panel already, while its tab is still here for a moment.
        if (SelectedItem is TabItem { DataContext: ITool panel } && _place.VisibleDockables!.Contains(panel)) _place.ActiveDockable = panel;
    }

    /// <summary>Selects the panel's tab, and answers whether there is one here.</summary>
    public bool BringToFront(LogBookPanel panel)
    {
        if (Items.OfType<TabItem>().FirstOrDefault(tab => tab.Content == panel) is not { } tab) return false;
        SelectedItem = tab;
        return true;
    }

    /// <summary>Takes the panels out of their tabs, so that they can be put elsewhere.</summary>
    public void LetGo()
    {
        foreach (var tab in Items.OfType<TabItem>()) tab.Content = null;
    }
}
