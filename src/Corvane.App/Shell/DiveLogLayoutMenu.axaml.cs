using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>Puts the panels of the log book where they stand in one of the arrangements that come with the application, or in a file of the diver's.</summary>
public sealed partial class DiveLogLayoutMenu : MenuCard
{
    public DiveLogLayoutMenu() => InitializeComponent();

    /// <param name="close">Runs before what the diver chose.</param>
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
