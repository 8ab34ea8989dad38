using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;

namespace Corvane.App.Shell;

/// <summary>The entries of the File menu. It is made anew for each opening, so its entries fit the selection.</summary>
public sealed partial class FileMenu : MenuCard
{
    public FileMenu() => InitializeComponent();

    /// <param name="close">Runs before what the diver chose.</param>
    public void Initialize(DesktopFileMenuController commands, SelectionState selectionState, Action close)
    {
        AddHandler(Button.ClickEvent, (_, _) => close());
        ImportLogFiles.Click += (_, _) => _ = commands.BrowseForCvlogzpFiles();
        ImportDatabase.Click += (_, _) => _ = commands.BrowseForCorvaneDatabase();
        DeleteDives.Click += (_, _) => _ = commands.DeleteDives();
        DeleteDives.IsEnabled = selectionState.SelectedDives.Count > 0;
        OpenFileLocation.Click += (_, _) => commands.OpenFileLocation();
    }
}
