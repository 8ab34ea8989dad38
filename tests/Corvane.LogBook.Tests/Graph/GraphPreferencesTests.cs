/*
 * Checks the stored graph preferences and the tables of colours and grid lines that belong to
 * them. The constructor attaches a counter to each of two static events, and the first two tests
 * change preferences through the static setters, then compare both the values read back and the
 * counts. The last test changes nothing: it holds the colour maps of the three styles against the
 * enumerations whose members they must cover.
 */
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Tests.Graph;

public sealed class GraphPreferencesTests : IDisposable
{
    /// <summary>
    /// Field initialisers run before the constructor body, so the settings are in place before the
    /// counters are attached.
    /// </summary>
    private readonly FreshSettings _settings = new();
    private int _changes, _settingsChanges;

    public GraphPreferencesTests()
    {
        GraphPreferences.GraphPreferencesChanged += CountChange;
        Settings.SettingsChanged += CountSettingsChange;
    }

    /// <summary>
    /// The events are static and would hold on to this instance, so the same two handlers must come
    /// off again.
    /// </summary>
    public void Dispose()
    {
        GraphPreferences.GraphPreferencesChanged -= CountChange;
        Settings.SettingsChanged -= CountSettingsChange;
        _settings.Dispose();
    }

    [Fact]
    public void Eleven_series_are_shown_at_first_and_the_depth_always()
    {
        // Depth is switched off here and still heads the list below, so this choice is ignored for
        // the depth.
        GraphPreferences.UpdateGraphTogglePreference(GraphSeriesType.Depth, false);
        // Enum.GetValues goes by ascending value, so the expected list must stand in that order.
        Assert.Equal(
            [GraphSeriesType.Depth, Deco, GF99, GasSwitches, Events, GasDensity, NDL, Milestones, AveloBuoyancy, AveloPercentAir, AveloPumpingStatus],
            Enum.GetValues<GraphSeriesType>().Where(GraphPreferences.GetGraphTogglePreference));

        GraphPreferences.UpdateGraphTogglePreference(Temperature, true);
        // A toggle is stored as 1 under the name of the series, and neither update raised the
        // event.
        Assert.Equal((1, 0), (Preferences.GetInt("Temperature"), _changes));
    }

    [Fact]
    public void A_choice_that_does_not_exist_changes_nothing()
    {
        GraphPreferences.SetInfoPanelTextPreference(-1);
        GraphPreferences.SetPlotPanelPositionPreference(3);
        GraphPreferences.SetInfoPanelPositionPreference(2);
        // The first two setters leave 0 in place, and the third reads back 2 without a change
        // being counted.
        Assert.Equal((0, 0, 2, 0), (GraphPreferences.GetInfoPanelTextPreference(), GraphPreferences.GetPlotPanelPositionPreference(), GraphPreferences.GetInfoPanelPositionPreference(), _changes));

        GraphPreferences.SetPlotPanelPositionPreference(1);
        GraphPreferences.SetGraphGridPreference(true);
        // Position and grid raise the graph event once each, which makes 2, and leave the general
        // event alone; the clamp below does the reverse.
        Assert.Equal((2, 0, 1), (_changes, _settingsChanges, Settings.GraphGridStyleState));
        GraphPreferences.SetGraphClampPreference(false);
        Assert.Equal((2, 1), (_changes, _settingsChanges));
    }

    [Fact]
    public void Every_series_has_a_colour_in_every_style()
    {
        // These keys belong to no series type or subtype, so the enumerations can't supply them.
        string[] others = ["depth_fill", "ascent_fill_pos", "ascent_fill_pos_deep", "ascent_fill_neg", "ascent_fill_neg_deep"];
        var lines = Enum.GetValues<GraphSeriesSubtype>().Where(line => line != GraphSeriesSubtype.None).Select(line => GraphSeriesDictionaries.GetColourKey(None, line));
        var keys = GraphSeriesDictionaries.GraphColourKeys.Values.Concat(lines).Concat(others);

        // Except leaves the keys that a style lacks, so a map may hold more colours but none
        // fewer.
        foreach (var style in new[] { GraphStyles.Screen, GraphStyles.Card, GraphStyles.Page })
            Assert.Empty(keys.Except(style.SeriesColourMap.Keys));
        Assert.True(GraphStyles.CardSeries.HasFlag(GraphSeriesType.Depth) && GraphStyles.PageSeries.HasFlag(GraphSeriesType.Depth));
        Assert.Equal(LineStyle.Solid, GraphGridLineStyleData.Get(1).MajorGridLineStyle);
        Assert.Equal(GraphStyles.Screen.SeriesColourMap["depth"], GraphSeriesColours.Depth);
    }

    private void CountChange() => _changes++;

    private void CountSettingsChange() => _settingsChanges++;
}
