using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Shell;

/// <summary>
/// The profile, the dives and what is known of the selected ones, each in a panel. What takes the place of the profile or
/// the details for a while is added to PlaceOfProfile or PlaceOfDetails.
/// </summary>
public sealed partial class LogBookParts : UserControl
{
    public LogBookParts()
    {
        InitializeComponent();
        Table.WritingAsked += () =>
        {
            if (SurfaceOfDetails.Child is not null) PanelLayout.BringToFront(PlaceOfDetails);
            Details.GoOnWriting();
        };
        Details.KeyDown += ReturnToDives;
    }

    /// <summary>Profile, table and details stand elsewhere from now on.</summary>
    public void LetGo()
    {
        PlaceOfProfile.Children.Remove(Profile);
        (PlaceOfTable.Child, SurfaceOfDetails.Child) = (null, null);
    }

    public void TakeBack()
    {
        PlaceOfProfile.Children.Insert(0, Profile);
        (PlaceOfTable.Child, SurfaceOfDetails.Child) = (Table, Details);
    }

    /// <summary>With Escape. Where the details hide the dives, their frame closes.</summary>
    private void ReturnToDives(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.Escape) return;
        if (PlaceOfTable.Child is not null) PanelLayout.BringToFront(Table);
        e.Handled = Table.TakeKeyboard();
    }
}
