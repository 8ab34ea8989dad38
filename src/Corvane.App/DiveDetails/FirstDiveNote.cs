using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.DiveDetails;

/// <summary>Says, while several dives are shown, that the values below it are those of the first one.</summary>
public sealed class FirstDiveNote : TextBlock, IDetailPart
{
    public FirstDiveNote()
    {
        Classes.Add("quiet");
        Classes.Add("small");
        IsVisible = false;
    }

    /// <summary>Key of the text in the catalogue. The name of the dive is filled in.</summary>
    public string Note { get; set; } = "";

    /// <summary>Whether a dive has the values that stand below the note.</summary>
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
