using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>A panel that shows the selected dives. All calls come on the main thread.</summary>
public interface IWannaDisplayTheseDives
{
    /// <summary>At least one dive, in the order of the selection.</summary>
    void DisplayDives(IReadOnlyList<DiveLog> dives);

    /// <summary>No dive is selected.</summary>
    void HideDisplay();
}

/// <summary>A panel that shows the profiles of the selected dives.</summary>
public interface IWannaDisplayTheseDivesWithSamples
{
    /// <summary>Dives are selected, their samples are being read.</summary>
    void SetLoadingDives();

    /// <summary>The samples can't be read until another program lets go of the log book.</summary>
    void SetLogBookInUse();

    /// <summary>The first dives of the selection, and for each its samples, raw records included.</summary>
    /// <param name="selectedCount">How many dives are selected in all.</param>
    void DisplayDives(IReadOnlyList<DiveLog> dives, IReadOnlyList<IReadOnlyList<DiveLogSample>> samples, int selectedCount);

    void HideDisplay();
}
