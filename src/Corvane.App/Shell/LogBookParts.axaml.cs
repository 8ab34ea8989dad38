using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.DiveDetails;
using Corvane.App.Map;
using Corvane.LogBook.Details;
using Corvane.LogBook.Start;

namespace Corvane.App.Shell;

/// <summary>
/// The panels of the log book: the profile, the list of dives, and the details of the selected ones. Statistics and map
/// take the place of the profile or the details for a while, and are added to PlaceOfProfile or PlaceOfDetails.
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

    /// <summary>Connects the panels with the log book, whose dives they show from now on.</summary>
    public void Join(LogBookRooms rooms)
    {
        var location = new LocationServices(rooms.LocalCache, rooms.DiveSites.Repository, rooms.DiveSites.Points, new(rooms.DiveSites.Repository));
        Details.Connect(new DetailServices(rooms.LocalCache, rooms.Browsing.Selection, new Suggestions(rooms.LocalCache), location));
        Details.Location.Swapper = new(PlaceOfDetails, () => new(location));
        rooms.Browsing.Panels.Join(Details);
        rooms.Browsing.Panels.Join(Profile);
        Table.Initialize(rooms.LocalCache, rooms.Browsing.Selection, rooms.Browsing.Rows);
        Table.DeletionAsked += () => _ = rooms.Files.DeleteDives();
        PanelLayout.Follow(rooms.Profile);
    }

    /// <summary>Takes profile, table and details out of their panels, so that the phone's layout can show them.</summary>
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

    /// <summary>
    /// Escape leads from the details back to the dives. On a phone, where the details hide the dives, it is left to the frame
    /// of the details, which closes.
    /// </summary>
    private void ReturnToDives(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.Escape) return;
        if (PlaceOfTable.Child is not null) PanelLayout.BringToFront(Table);
        e.Handled = Table.TakeKeyboard();
    }
}
