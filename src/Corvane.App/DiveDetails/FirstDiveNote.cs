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

    /// <summary>A term for the name of the dive.</summary>
    public string Note { get; set; } = "";

    /// <summary>Which dives have what stands below it.</summary>
    internal Func<DiveLog, bool> Concerns { get; set; } = _ => true;

    protected override Type StyleKeyOverride => typeof(TextBlock);

    void IDetailPart.Connect(DetailServices services)
    {
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        var dive = dives.Count > 1 ? dives.FirstOrDefault(Concerns) : null;
        IsVisible = dive is not null;
        if (dive is not null) this[!TextProperty] = Term.Binding(Note, DiveLogMetaDataResolver.GetDiveName(dive));
    }
}
