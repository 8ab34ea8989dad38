using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Media;

namespace Corvane.App.Widgets;

/// <summary>A heading with check boxes below it, each in the colour of what it shows or hides. Can be a choice of one instead.</summary>
public class CVUI_ToggleColumn : StackPanel
{
    private ToggleButton[] _toggles = [];

    /// <summary>The diver pressed a toggle: its index and new state.</summary>
    public event Action<int, bool>? Toggled;

    /// <summary>Whether the toggles are a choice, of which exactly one is on.</summary>
    public bool IsChoice { get; init; }

    /// <summary>Replaces the toggles. All texts may be terms. Check boxes begin ticked, while in a choice nothing is chosen yet.</summary>
    public void SetToggles(string header, IReadOnlyList<string> labels, IReadOnlyList<Color>? colours = null)
    {
        _toggles = [.. labels.Select((label, index) => Make(index, label, colours?.ElementAtOrDefault(index)))];
        Children.Clear();
        Children.Add(new TextBlock { Classes = { "column" }, [!TextBlock.TextProperty] = Term.Binding(header) });
        Children.AddRange(_toggles);
    }

    public void ForceToggleIndexToState(int index, bool toOn)
    {
        if (index >= 0 && index < _toggles.Length) _toggles[index].IsChecked = toOn;
    }

    /// <summary>A toggle that cannot be used is off, and stays off when it can be used again.</summary>
    public void ForceToggleIndexInteractability(int index, bool isInteractable)
    {
        if (index < 0 || index >= _toggles.Length) return;
        _toggles[index].IsEnabled = isInteractable;
        if (!isInteractable) _toggles[index].IsChecked = false;
    }

    private ToggleButton Make(int index, string label, Color? colour)
    {
        ToggleButton toggle = IsChoice ? new RadioButton() : new CheckBox { IsChecked = true };
        toggle[!ContentControl.ContentProperty] = Term.Binding(label);
        if (colour is { } of)
        {
            toggle.Classes.Add("series");
            toggle.BorderBrush = new SolidColorBrush(of);
        }

        toggle.Click += (_, _) => Toggled.Raise(index, toggle.IsChecked == true);
        return toggle;
    }
}
