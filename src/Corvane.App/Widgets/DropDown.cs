using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Widgets;

/// <summary>A choice from a list. The wheel scrolls the panel around it, and chooses nothing on the way.</summary>
public class DropDown : ComboBox
{
    protected override Type StyleKeyOverride => typeof(ComboBox);

    protected override void OnPointerWheelChanged(PointerWheelEventArgs e)
    {
        if (IsDropDownOpen) base.OnPointerWheelChanged(e);
    }
}
