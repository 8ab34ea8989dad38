using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.VisualTree;
using Corvane.App.Shell;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>Shows the statistics in place of the profile while a button is on. Escape turns it off.</summary>
public sealed class StatisticsSwitch
{
    private readonly ToggleButton _button;
    private readonly LogBookParts _parts;
    private readonly DiveDisplayPanelController _panels;
    private readonly DiveLogStatisticsController _statistics;
    private StatisticsPanel? _figures;

    public StatisticsSwitch(ToggleButton button, LogBookParts parts, DiveDisplayPanelController panels, DiveLogStatisticsController statistics)
    {
        (_button, _parts, _panels, _statistics) = (button, parts, panels, statistics);
        button.KeyDown += TurnOffOnEscape;
        button.IsCheckedChanged += (_, _) => Show();
        // While another panel hides the figures, a click on the button brings them into view instead of turning them off.
        button.Click += (_, _) => button.IsChecked |= !parts.PlaceOfProfile.IsAttachedToVisualTree();
        if (button.IsChecked == true) Show();
    }

    /// <summary>Shows either the statistics or the profile. The one that is hidden doesn't follow the selected dives.</summary>
    private void Show()
    {
        var isOn = _button.IsChecked == true;
        if (isOn && _figures is null)
        {
            _figures = new StatisticsPanel(_statistics);
            _figures.KeyDown += TurnOffOnEscape;
            _parts.PlaceOfProfile.Children.Add(_figures);
        }

        _parts.ProfilePanel[!LogBookPanel.TitleProperty] = Term.Binding(isOn ? "menu/statistics" : "layout/profile");
        _parts.Profile.IsVisible = !isOn;
        _figures?.IsVisible = isOn;
        if (isOn)
        {
            _parts.PanelLayout.BringToFront(_parts.PlaceOfProfile);
            _panels.Leave(_parts.Profile);
        }
        else
        {
            _panels.Join(_parts.Profile);
        }
    }

    private void TurnOffOnEscape(object? sender, KeyEventArgs e)
    {
        if (e is not { Key: Key.Escape, Handled: false } || _button.IsChecked != true) return;
        e.Handled = true;
        // The focus must leave the figures before they disappear.
        _button.Focus();
        _button.IsChecked = false;
    }
}
