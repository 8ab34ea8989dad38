/*
 * Carries text between two input fields and the EditedPosition given to Show, which holds the text
 * and supplies the faults. Typing goes through Take, which stores the text, shows the faults and
 * only then raises Changed, so listeners find the position up to date.
 */
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>The fields for latitude and longitude. Each tells what is wrong with its text.</summary>
public sealed partial class PositionFields : UserControl
{
    private EditedPosition? _position;

    public PositionFields()
    {
        InitializeComponent();
        Latitude.TextChanging += (_, _) => Take(position => position.Latitude = Latitude.Text ?? "");
        Longitude.TextChanging += (_, _) => Take(position => position.Longitude = Longitude.Text ?? "");
    }

    /// <summary>The diver has typed in one of the fields.</summary>
    public event Action? Changed;

    public void Show(EditedPosition position)
    {
        // Filling the fields raises TextChanging. While no position is set, Take ignores it, so
        // the new text isn't written to the old position and Changed stays silent.
        _position = null;
        Latitude.Fill(position.Stored.Latitude, position.Latitude);
        Longitude.Fill(position.Stored.Longitude, position.Longitude);
        _position = position;
        ShowFaults();
    }

    private void Take(Action<EditedPosition> take)
    {
        if (_position is null) return;
        take(_position);
        ShowFaults();
        Changed.Raise();
    }

    private void ShowFaults()
    {
        LatitudeField[!CVUI_InputField.ValidationTextProperty] = Term.Binding(_position!.LatitudeFault);
        LongitudeField[!CVUI_InputField.ValidationTextProperty] = Term.Binding(_position.LongitudeFault);
    }
}
