using Avalonia.Controls;

namespace Corvane.App.Tests.Widgets;

public partial class Popups : UserControl
{
    public Popups()
    {
        InitializeComponent();
        Loaded += (_, _) =>
        {
            File.Open();
            Export.Open();
            Units.IsDropDownOpen = true;
            ToolTip.SetIsOpen(Tip, true);
            Context.ContextMenu!.Open(Context);
            Flying.Flyout!.ShowAt(Flying);
        };
    }
}
