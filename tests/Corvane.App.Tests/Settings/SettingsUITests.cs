/*
 * Exercises the settings page in a headless window: what it shows on opening, what a click stores,
 * and how it follows changes made elsewhere. Most tests call Open, which shows the page and starts
 * counting SettingsChanged, and then look controls up by their visible titles. Settings and the
 * text catalogue are shared by the whole process, so whatever a test changes there has to be put
 * back.
 */
using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Corvane.App.DiverSettings;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiverSettings;

public sealed class SettingsUITests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly Window _window = new() { Width = 440, Height = 640 };
    /// <summary>
    /// Counts from the moment Open subscribes, so settings that a test prepares beforehand are not
    /// included.
    /// </summary>
    private int _changes;

    public void Dispose()
    {
        _window.Close();
        // The event is static and would otherwise keep this instance alive and counting. Removing
        // a handler that was never added does nothing, so tests that don't call Open are fine.
        Settings.SettingsChanged -= Count;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void It_opens_with_what_was_chosen_and_stores_nothing()
    {
        using var folder = new TemporaryFolder();
        _settings.Restart(folder.Path);
        Settings.SetTemperatureUnit(1);
        Settings.SetDateUnits(1);
        Settings.SetTimeFormat(1);
        // Read after the three settings are stored and before the page opens, so that any write
        // caused by opening shows up as a difference.
        var stored = File.ReadAllText(folder.File("preferences.txt"));

        Open();

        Assert.Equal(["Metres", "Fahrenheit", "PSI", "Metric", "Metric", "dd/mm/yyyy", "24-hour"], Chosen);
        Assert.Equal((stored, 0), (File.ReadAllText(folder.File("preferences.txt")), _changes));
        Picture.Save(_window, "settings");
    }

    [AvaloniaFact]
    public void Every_setting_has_its_row()
    {
        Open();
        // Searches the logical tree, which doesn't depend on templates having been applied.
        // Entries without a row are reported by their keys when the assertion fails.
        var shown = _window.GetLogicalDescendants().OfType<ISettingRow>().Select(row => row.Setting).ToHashSet();
        Assert.Empty(SettingUiInterfaceLayerSource.Sources.Where(entry => !shown.Contains(entry.Value)).Select(entry => entry.Key));
    }

    [AvaloniaFact]
    public void Another_date_order_is_written_once()
    {
        Open();
        _window.Click(Find<RadioButton>("mm/dd/yyyy"));
        Assert.Equal((SettingDefinitions.DateTimeUnits.MDY, 1), (Settings.DateFormat, _changes));
        Assert.Equal("mm/dd/yyyy", Chosen[5]);
    }

    [AvaloniaFact]
    public void The_page_agrees_with_the_menu_of_the_graph()
    {
        Open();
        var row = Find<InputSwitchWidget>("Grid lines");
        // Set behind the page's back, so the row has to pick it up by itself; the click then has
        // to turn off the value just set, not an older one.
        GraphPreferences.SetGraphGridPreference(true);
        Assert.True(row.IsChecked);
        _window.Click(row);
        Assert.False(GraphPreferences.GetGraphGridPreference());
    }

    [AvaloniaFact]
    public void A_text_size_of_the_divers_own_can_be_left_for_the_automatic_one()
    {
        Open();
        var sizes = _window.GetVisualDescendants().OfType<DropDown>().Single(list => AutomationProperties.GetName(list) == "Text size");
        // 1.2 stands for a size of the diver's own. Opening the list and leaving it with Escape
        // must keep it, while Enter without moving takes the automatic size, 0.65 here. From there
        // three Downs lead to index 3, which is 0.95.
        DPISettings.SetPreNormalizedScreenDPI(1.2f);
        _window.Click(sizes);
        _window.Press(Key.Escape);
        Assert.Equal(1.2f, Settings.ScreenDPIPref);
        _window.Click(sizes);
        _window.Press(Key.Enter);
        Assert.Equal(0.65f, Settings.ScreenDPIPref);
        _window.Click(sizes);
        _window.Press(Key.Down, Key.Down, Key.Down, Key.Enter);
        Assert.Equal((0.95f, 3), (Settings.ScreenDPIPref, sizes.SelectedIndex));
    }

    [AvaloniaFact]
    public void A_closed_list_leaves_out_what_a_choice_explains_in_brackets()
    {
        var row = new InputSelectionWidget { Setting = SettingInterfaceFactory.CreateDecorator("Order", ["Classic", "Low Energy (new ones) first (or so)"], _ => { }, () => 1) };
        row.Show();
        _window.Content = row;
        _window.Show();
        // The getter returns 1, so the second choice is shown. Contains compares whole texts, so
        // one block must hold exactly the part before the first bracket, with its trailing space.
        Assert.Contains("Low Energy ", row.GetVisualDescendants().OfType<TextBlock>().Select(text => text.Text));
    }

    [AvaloniaFact]
    public void The_language_is_offered_when_there_are_several_and_can_be_found_in_that_of_the_device()
    {
        Open();
        Assert.DoesNotContain(Titles, title => title!.StartsWith("Language", StringComparison.Ordinal));
        _window.Close();
        var texts = LocalizeHelper.Catalogue;
        try
        {
            LocalizeHelper.Catalogue = new TextCatalogue(typeof(SettingsUITests).Assembly);
            Settings.DisplayLanguage = "German";
            // A new window is needed because a closed one can't be shown again, and the page has
            // to be built after the catalogue and language were switched.
            var window = new Window { Content = new SettingsUI() };
            window.Show();
            Assert.Contains("Sprache (Language)", window.GetVisualDescendants().OfType<TextBlock>().Where(text => text.IsEffectivelyVisible).Select(text => text.Text));
            window.Close();
        }
        finally
        {
            Settings.DisplayLanguage = "English";
            LocalizeHelper.Catalogue = texts;
        }
    }

    /// <summary>
    /// In the order of the visual tree, one entry for each group of buttons with a choice; the date
    /// order is therefore at index 5.
    /// </summary>
    private List<object?> Chosen => [.. _window.GetVisualDescendants().OfType<RadioButton>().Where(toggle => toggle.IsChecked == true).Select(toggle => toggle.Content)];

    private IEnumerable<string?> Titles => _window.GetVisualDescendants().OfType<TextBlock>().Where(text => text.IsEffectivelyVisible).Select(text => text.Text);

    /// <summary>
    /// Throws unless exactly one control of that type has the title, so a missing or doubled row
    /// fails the test here.
    /// </summary>
    private T Find<T>(string title) where T : ContentControl => _window.GetVisualDescendants().OfType<T>().Single(control => (string?)control.Content == title);

    private void Open()
    {
        _window.Content = new SettingsUI { HasPartnerDives = () => true };
        _window.Show();
        Settings.SettingsChanged += Count;
    }

    private void Count() => _changes++;
}
