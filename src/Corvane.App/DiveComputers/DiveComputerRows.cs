/*
 * Keeps one line for each dive computer, in the order of the given list, and reports a click on
 * any of them through Picked.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>A list of dive computers. When the list changes, each keeps its line, so that the focus doesn't jump to another one.</summary>
public sealed class DiveComputerRows : StackPanel
{
    public DiveComputerRows()
    {
        XYFocus.SetNavigationModes(this, XYFocusNavigationModes.Keyboard);
        AddHandler(Button.ClickEvent, (_, e) => Picked.Raise(((DiscoveredDeviceComponent)e.Source!).Device!));
    }

    public event Action<DiscoveredDeviceModel>? Picked;

    public void Show(IReadOnlyList<DiscoveredDeviceModel> computers)
    {
        // Lines before i are already right. If A, B, C are shown and C, A are given, C moves to
        // the front, A stays second, and B ends up last, where the removal below takes it.
        for (var i = 0; i < computers.Count; i++)
        {
            var place = i;
            while (place < Children.Count && !IsSame(((DiscoveredDeviceComponent)Children[place]).Device!, computers[i])) place++;
            if (place == Children.Count) Children.Insert(i, new DiscoveredDeviceComponent());
            else if (place > i) Children.Move(place, i);
            ((DiscoveredDeviceComponent)Children[i]).Device = computers[i];
        }

        Children.RemoveRange(computers.Count, Children.Count - computers.Count);
    }

    /// <summary>
    /// Name, state and signal are left out, so a change in them updates the line in place.
    /// </summary>
    private static bool IsSame(DiscoveredDeviceModel one, DiscoveredDeviceModel other)
        => (one.SerialNumber, one.DeviceId) == (other.SerialNumber, other.DeviceId);
}
