using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Partner;

namespace Corvane.App.Shell;

/// <summary>The entries of the File menu. It is made anew for each opening, so its entries fit the selection.</summary>
public sealed partial class FileMenu : MenuCard
{
    public FileMenu() => InitializeComponent();

    private MenuFlyout Formats => (MenuFlyout)ExportDives.Flyout!;

    /// <param name="partner">None where there is no partner to send dives to.</param>
    /// <param name="close">Closes the menu, before the chosen entry does its work.</param>
    public void Initialize(DesktopFileMenuController commands, SelectionState selectionState, AveloController? partner, Action close)
    {
        var hasSelection = selectionState.SelectedDives.Count > 0;
        AddHandler(Button.ClickEvent, (_, e) =>
        {
            if (e.Source != ExportDives) close();
        });
        ImportLogFiles.Click += (_, _) => _ = commands.BrowseForFiles();
        ImportDatabase.Click += (_, _) => _ = commands.BrowseForCorvaneDatabase();
        ImportFromCorvaneDesktop.IsVisible = LegacyDesktop.Folder is not null;
        ImportFromCorvaneDesktop.Click += (_, _) => _ = commands.CheckForCorvaneDesktopFiles();
        ExportDives.IsEnabled = hasSelection;
        foreach (var entry in Formats.Items.OfType<MenuItem>())
        {
            // The list of formats lies in a layer of its own, so its clicks don't reach the handler above.
            entry.Click += (_, _) => close();
            entry.KeyDown += GoBack;
            if (entry.Tag is ExportFormat format) entry.Click += (_, _) => _ = commands.ExportAs(format);
        }

        ExportAsLogBook.Click += (_, _) => _ = commands.ExportSelectedDivesAsDB();
        ExportAvelo.IsVisible = commands.HasSelectedAveloDive;
        ExportToAvelo.IsVisible = partner?.CanShowExportOptions() == true && commands.HasSelectedAveloDive;
        ExportToAvelo[!HeaderedSelectingItemsControl.HeaderProperty] = Term.Binding("file/f_export_to_0", partner?.DISPLAYABLE_AVELO_URL);
        ExportToAvelo.Click += (_, _) => _ = partner!.SendSelectedDivesToAvelo();
        ExportToDiveCorvane.IsVisible = commands.CanHandOverDives;
        PrintToPdf.Click += (_, _) => _ = commands.ExportAs(ExportFormat.PDF);
        PrintToPdf.IsEnabled = hasSelection;
        ExportWholeLogBook.Click += (_, _) => _ = commands.ExportAsDB();
        DeleteDives.Click += (_, _) => _ = commands.DeleteDives();
        DeleteDives.IsEnabled = hasSelection;
        OpenFileLocation.Click += (_, _) => commands.OpenFileLocation();
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e.Source != ExportDives || e.Key != Key.Right) return;
        e.Handled = true;
        Formats.ShowAt(ExportDives);
    }

    private void GoBack(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.Left) return;
        e.Handled = true;
        Formats.Hide();
        ExportDives.Focus(NavigationMethod.Directional);
    }
}
