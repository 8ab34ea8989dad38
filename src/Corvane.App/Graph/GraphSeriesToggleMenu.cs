/*
 * Holds one column of toggles for each group of series and reports a toggle as a series type
 * instead of an index. The constructor makes the columns empty; UpdateToggleStates gives them
 * labels, colours and states, and has to run before they are of use. Both go by the order of
 * Groups, since a column is matched to its types only by its place.
 */
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;
using static Corvane.LogBook.Graph.GraphSeriesToggleCategories;

namespace Corvane.App.Graph;

/// <summary>The menu in which the diver chooses what the graph shows, each series in its colour.</summary>
public sealed class GraphSeriesToggleMenu : StackPanel
{
    private static readonly (string Header, IReadOnlyList<GraphSeriesType> Types)[] Groups =
    [
        ("common/general", StandardSeriesTypes),
        ("dive_computer/deco", DecoSeriesTypes),
        ("dive_details/gas", GasSeriesTypes),
        ("dive_details/pressure", PressureSeriesTypes),
        ("dive_details/rebreather", RebreatherSeriesTypes),
        ("Avelo", AveloSeriesTypes),
    ];

    public GraphSeriesToggleMenu()
    {
        Orientation = Orientation.Horizontal;
        Spacing = 24;
        foreach (var (_, types) in Groups)
        {
            var column = new CVUI_ToggleColumn();
            // Each column captures its own types, so index 0 of the second column means the first
            // of DecoSeriesTypes.
            column.Toggled += (index, isOn) => Toggled.Raise(types[index], isOn);
            Children.Add(column);
        }
    }

    public event Action<GraphSeriesType, bool>? Toggled;

    /// <summary>Disables the series that these dives don't have. The depth is on in every new plot.</summary>
    public void UpdateToggleStates(GraphDisplayType displayType, IReadOnlyDictionary<GraphSeriesType, bool> validSeries)
    {
        // Pairs by position, so Children may hold nothing but these columns; Cast throws on any
        // other control.
        foreach (var ((header, types), column) in Groups.Zip(Children.Cast<CVUI_ToggleColumn>()))
        {
            column.SetToggles(header, [.. types.Select(GraphSeriesLocalizations.GetTranslationForSeries)], [.. types.Select(ColourOf)]);
            for (var i = 0; i < types.Count; i++)
            {
                // A series missing from the dictionary counts as invalid. The range display also
                // rules out its unsupported series, even if the dives have them.
                var isValid = validSeries.GetValueOrDefault(types[i])
                    && (displayType != GraphDisplayType.Range || !MultiGraphUtil.UnsupportedRangeSeries.Contains(types[i]));
                // The stored preference is shown for a disabled toggle too, so the diver's choice
                // stays visible.
                column.ForceToggleIndexToState(i, GraphPreferences.GetGraphTogglePreference(types[i]));
                column.ForceToggleIndexInteractability(i, isValid);
            }
        }
    }

    private static Color ColourOf(GraphSeriesType type)
    {
        // Answered before the lookup; each other type needs a key in GraphColourKeys.
        if (type == GraphSeriesType.Depth) return Colors.Gray;
        var colour = GraphSeriesColours.Get(GraphSeriesDictionaries.GraphColourKeys[type]);
        return Color.FromRgb(colour.R, colour.G, colour.B);
    }
}
