using Corvane.Dives;

namespace Corvane.App.DiveDetails;

/// <summary>One control of the detail panels that shows, and lets the diver edit, a part of the selected dives.</summary>
internal interface IDetailPart
{
    /// <summary>Once, before any dive is shown.</summary>
    void Connect(DetailServices services);

    /// <summary>Shows these dives; with none the control is covered, but still writes an edit that was begun.</summary>
    void Show(IReadOnlyList<DiveLog> dives);
}
