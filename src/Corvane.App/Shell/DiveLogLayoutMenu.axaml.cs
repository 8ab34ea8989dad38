using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>
/// The entries of the Layout menu: ready-made arrangements of the log book's panels, and those that the diver keeps in files.
/// </summary>
public sealed partial class DiveLogLayoutMenu : MenuCard
{
    public DiveLogLayoutMenu() => InitializeComponent();

    /// <param name="close">Closes the menu, before the chosen entry does its work.</param>
    public void Initialize(PanelLayoutView panels, Action close)
    {
        AddHandler(Button.ClickEvent, (_, _) => close());
        LoadDesktopLayout.Click += (_, _) => panels.LoadCorvaneDesktopLayout();
        LoadCloudLayout.Click += (_, _) => panels.LoadCorvaneCloudLayout();
        LoadFullscreenLayout.Click += (_, _) => panels.LoadFullscreenLayout();
        LoadLayout.Click += (_, _) => _ = panels.LoadLayoutFromFileBrowser();
        SaveLayout.Click += (_, _) => _ = panels.SaveCurrentLayoutWithFileBrowser();
    }
}
