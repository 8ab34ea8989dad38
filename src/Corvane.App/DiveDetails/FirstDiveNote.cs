using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.DiveDetails;

/// <summary>Says, while several dives are shown, that what stands below it is the first one's.</summary>
public sealed class FirstDiveNote : TextBlock, IDetailPart
{
    public FirstDiveNote()
    {
        Classes.Add("quiet");
        Classes.Add("small");
        IsVisible = false;
    }

    /// <summary>A term for the number of the dive.</summary>
    public string Note { get; set; } = "";

    protected override Type StyleKeyOverride => typeof(TextBlock);

    void IDetailPart.Connect(DetailServices services)
    {
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        IsVisible = dives.Count > 1;
        if (IsVisible) this[!TextProperty] = Term.Binding(Note, DiveLogMetaDataResolver.GetDiveNumber(dives[0]));
    }
}
