/*
 * A drop-down for one field of the dive details, shared by all dives on display. Connect finds the
 * field and fills the list, and Show selects the value that the dives have in common. A pick by
 * the diver goes through Write, which stores it for the dives and then calls Show again.
 */
using Avalonia.Input;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>A choice of a dive's details: <c>&lt;d:DetailChoice Field="Weather" Choices="{x:Static l:DiveDetailsDropdownValueFactory.Weather}" /&gt;</c>.</summary>
public sealed class DetailChoice : DropDown, IDetailPart
{
    private DetailServices? _services;
    private DetailsField? _field;
    private IReadOnlyList<DiveLog> _dives = [];
    private bool _areDifferent;
    /// <summary>
    /// Set while the code itself changes items or selection, so that SelectionChanged doesn't write
    /// that back to the dives as an edit.
    /// </summary>
    private bool _isShowing;

    public DetailChoice()
    {
        ItemsAreTerms = true;
        SelectionChanged += (_, _) =>
        {
            // The list shows Terms but Keys are stored, so both must have the same order. An index
            // of -1 means no selection and writes nothing.
            if (!_isShowing && SelectedIndex >= 0) _ = Write(Choices!.Keys[SelectedIndex]);
        };
    }

    /// <summary>Name of a member of <see cref="DiveLogDetails"/>.</summary>
    public string Field { get; set; } = "";

    public DetailChoices? Choices { get; set; }

    void IDetailPart.Connect(DetailServices services)
    {
        _services = services;
        // Throws unless exactly one field has this name, so Field must be set before Connect, as
        // must Choices.
        _field = DetailsField.All.Single(field => field.Name == Field);
        _isShowing = true;
        ItemsSource = Choices!.Terms;
        _isShowing = false;
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        _dives = dives;
        IsEnabled = DiveEdits.MayEdit(dives);
        var first = dives.Count > 0 ? Stored(dives[0]) : null;
        // Case doesn't count and a missing value is an empty text: "Sunny" and "sunny" are the
        // same, "Sunny" and a missing value are different.
        _areDifferent = dives.Any(dive => !string.Equals(Stored(dive), first, StringComparison.OrdinalIgnoreCase));
        _isShowing = true;
        SelectedIndex = first is null || _areDifferent ? -1 : Choices!.IndexOf(first);
        this[!PlaceholderTextProperty] = Term.Binding(_areDifferent ? "dive_details/different_choices" : "");
        _isShowing = false;

        string Stored(DiveLog dive) => _field!.Of(dive.DiveLogDetails).Value ?? "";
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        // In a closed list an arrow key picks the next choice at once. The diver is asked only about the one that is meant.
        if (_areDifferent && !IsDropDownOpen && e.Key is Key.Down or Key.Up) IsDropDownOpen = e.Handled = true;
        base.OnKeyDown(e);
    }

    private async Task Write(string choice)
    {
        // Show may replace _dives while the question is open; the edit still goes to the dives
        // that were asked about.
        var dives = _dives;
        if (!_areDifferent || await DiveEdits.MayReplaceDifferent(dives.Count))
            DiveEdits.Apply(_services!.Cache, dives.Select(DiveLogSerialNumberUtil.GetDiveID), _field!.Of, choice);
        ((IDetailPart)this).Show(_dives);
    }
}
