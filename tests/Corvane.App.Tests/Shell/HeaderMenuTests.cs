using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Shell;

public sealed class HeaderMenuTests : IDisposable
{
    private readonly MainWindow _window = new() { Width = 640, Height = 400 };
    private readonly Main _main;
    private readonly HeaderMenu _header;
    private readonly List<ToggleButton> _buttons;

    /// <summary>The header as it will be, with the widest texts.</summary>
    public HeaderMenuTests()
    {
        _main = new Main(_window, new LogBookStart());
        _header = _window.FindControl<HeaderMenu>("Header")!;
        foreach (var name in new[] { "menu/file", "menu/layout", "menu/connect", "menu/statistics", "menu/settings", "menu/about" })
            _header.AddMenu(name, new DeferredFrame(MakeAbout));
        _header.AddSidePanelAtEnd("menu/accounts", new DeferredFrame(() => null));
        _header.AddSidePanelAtEnd("profile/account", new DeferredFrame(() => null), new Border { Width = 26, Height = 26 });
        _window.Show();
        _buttons = [.. _header.GetVisualDescendants().OfType<ToggleButton>()];
    }

    public void Dispose()
    {
        _window.Close();
        _main.Dispose();
    }

    [AvaloniaFact]
    public void A_narrow_window_has_room_for_all_buttons_and_another_symbol_but_not_for_the_name()
    {
        const double Symbol = 34;
        var name = _header.FindControl<TextBlock>("ApplicationName")!;
        Assert.Equal((false, true), (name.IsVisible, Place(Button("About")).Right + Symbol <= Place(Button("Accounts")).X));
        Picture.Save(_window, "header-narrow");
        _window.Width = 1280;
        Dispatcher.UIThread.RunJobs();
        Assert.True(name.IsVisible);
    }

    [AvaloniaFact]
    public void A_menu_hangs_below_its_button_and_stays_in_the_window()
    {
        foreach (var button in _header.FindControl<StackPanel>("Buttons")!.Children)
        {
            _window.Click(button);
            var menu = Place(_window.GetVisualDescendants().OfType<AboutMenu>().Single());
            Assert.Equal(Math.Min(Place(button).X, 640 - menu.Width), menu.X, 5d);
            Assert.InRange(menu.Right, 0, 640);
        }
    }

    [AvaloniaFact]
    public void About_tells_the_build_what_is_new_and_the_way_to_support()
    {
        using var diver = new ScriptedPorts();
        using var folder = new TemporaryFolder();
        PersistentData.Folder = folder.Path;
        var network = MachinePorts.Reachability;
        foreach (var (entry, hasNetwork) in new[] { (0, true), (1, true), (3, true), (3, false) })
        {
            MachinePorts.Reachability = new Network(hasNetwork);
            _window.Click(Button("About"));
            for (var i = 0; i <= entry; i++) _window.Press(Key.Down);
            _window.Press(Key.Enter);
            Assert.Empty(_window.GetVisualDescendants().OfType<AboutMenu>());
        }

        MachinePorts.Reachability = network;
        PersistentData.Folder = null;
        Assert.Equal([BuildSettingsSO.Current.FormatBuildVersion(), "settings/more_window_contact_us_you_need"], diver.Alerts.Select(alert => alert.Text));
        Assert.Equal(2, diver.Addresses.Count);
        Assert.Contains("release_notes", diver.Addresses[0]);
        Assert.StartsWith(UrlSource.ContactUs + "?additional-information=Device%20Model", diver.Addresses[1]);
    }

    private ToggleButton Button(string text) => _buttons.Single(button => text.Equals(button.Content));

    private Rect Place(Control control) => new Rect(control.Bounds.Size).TransformToAABB(control.TransformToVisual(_window)!.Value);

    private Frame? MakeAbout()
    {
        if (FrameInstantiator.TryLoad<AboutMenu>("FAB_Frame_Desktop_Overlay_About", out var frame, out var menu)) menu.Initialize(new(new()), () => _header.CloseMenu());
        return frame;
    }

    private sealed class Network(bool isThere) : IReachability
    {
        public bool HasNetwork => isThere;
    }
}
