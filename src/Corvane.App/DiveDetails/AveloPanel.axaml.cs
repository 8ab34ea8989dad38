using Avalonia.Controls;
using Corvane.Dives;
using Corvane.LogBook.Partner;

namespace Corvane.App.DiveDetails;

/// <summary>The tab for dives with the partner's system. It is there only while one of them is shown.</summary>
public sealed partial class AveloPanel : TabItem, IDetailPart
{
    public AveloPanel()
    {
        InitializeComponent();
        FiguresOf.Concerns = DiveLogModeUtils.IsAveloDive;
    }

    protected override Type StyleKeyOverride => typeof(TabItem);

    void IDetailPart.Connect(DetailServices services)
    {
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        var dive = dives.FirstOrDefault(DiveLogModeUtils.IsAveloDive);
        Sections.ItemsSource = dive is null ? null : AveloFacts.Of(dive);
        IsVisible = dive is not null;
    }
}
