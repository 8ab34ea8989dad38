using Avalonia.Controls;
using Avalonia.LogicalTree;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>All that is known and written about the selected dives. Values are those of the first; an edit goes to all of them.</summary>
public partial class DiveDetailsView : UserControl, IWannaDisplayTheseDives
{
    private readonly IReadOnlyList<IDetailPart> _parts;
    private readonly IReadOnlyList<(LabelValueWidget Widget, Func<DiveLog, string> Figure)> _figures;

    public DiveDetailsView()
    {
        InitializeComponent();
        DiveNumber.ShownText = DiveLogMetaDataResolver.GetDiveNumber;
        _figures =
        [
            (MaxDepth, DetailFigures.MaximumDepth),
            (AverageDepth, DetailFigures.AverageDepth),
            (DiveTime, DetailFigures.DiveTime),
            (StartTime, DetailFigures.StartTime),
            (EndTime, DetailFigures.EndTime),
            (MinTemperature, DetailFigures.LowestTemperature),
            (MaxTemperature, DetailFigures.HighestTemperature),
            (AverageTemperature, DetailFigures.AverageTemperature),
            (SurfacePressure, DetailFigures.SurfacePressure),
        ];
        _parts = [.. this.GetLogicalDescendants().OfType<IDetailPart>()];
    }

    public void Connect(DetailServices services)
    {
        foreach (var part in _parts) part.Connect(services);
    }

    public void DisplayDives(IReadOnlyList<DiveLog> dives)
    {
        foreach (var part in _parts) part.Show(dives);
        foreach (var (widget, figure) in _figures) widget.Value = figure(dives[0]);
        ComputerSections.ItemsSource = ComputerFacts.Of(dives[0]);
        CannotSync.IsVisible = !LogDataUtil.IsLogSyncable(dives[0].DiveLogHeader.Mode);
        Cover.IsVisible = false;
        Tabs.IsEnabled = true;
    }

    public void HideDisplay()
    {
        // What stands below the cover must not be reached with the Tab key.
        Cover.IsVisible = true;
        Tabs.IsEnabled = false;
        foreach (var part in _parts) part.Show([]);
    }
}
