using Corvane.Dives;

namespace Corvane.App.DiveDetails;

/// <summary>One control of the detail panels that shows, and lets the diver edit, a part of the selected dives.</summary>
internal interface IDetailPart
{
    /// <summary>Called once, before any dive is shown.</summary>
    void Connect(DetailServices services);

    /// <summary>Shows these dives. If there are none, the control is covered, but still saves an edit that was begun.</summary>
    void Show(IReadOnlyList<DiveLog> dives);
}
