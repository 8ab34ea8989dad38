/*
 * Shows one tank of a dive and hands the diver's corrections of pressures and gas to the cache.
 * GasPanel finds a panel again through IsFor, so that half-typed text survives a refresh, gives it
 * new data through Show, and calls Leave before it drops the panel. Each pressure field is tied by
 * Connect to its own EditableText, which holds the edit until it is committed, while a change in
 * the gas box is written at once.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;

namespace Corvane.App.DiveDetails;

/// <summary>One tank of one dive.</summary>
public partial class TankPanel : UserControl
{
    private readonly ILocalCache _cache;
    private readonly string _diveId;
    private readonly EditableText _start;
    private readonly EditableText _end;
    /// <summary>
    /// True while Show fills the gas box, whose SelectionChanged would otherwise write the
    /// displayed gas back as the diver's choice.
    /// </summary>
    private bool _isShowing;

    public TankPanel(ILocalCache cache, string diveId, TankView tank)
    {
        InitializeComponent();
        (_cache, _diveId, Tank) = (cache, diveId, tank);
        _start = Connect(Start, StartPressure, shown => shown.StartPressure, isStart: true);
        _end = Connect(End, EndPressure, shown => shown.EndPressure, isStart: false);
        Gases.SelectionChanged += (_, _) =>
        {
            if (!_isShowing) Tank.SetGas(_cache, Gases.SelectedIndex);
        };
    }

    public TankView Tank { get; private set; }

    /// <summary>
    /// The index alone is not enough: rebreather tank 0 and ordinary tank 0 of one dive need
    /// separate panels.
    /// </summary>
    public bool IsFor(string diveId, TankView tank) => diveId == _diveId && tank.Index == Tank.Index && tank.IsRebreatherTank == Tank.IsRebreatherTank;

    public void Show(DiveLog dive, TankView tank)
    {
        // Has to come before the texts are shown, because the delegates made in Connect look up
        // Tank when they run.
        Tank = tank;
        _isShowing = true;
        Title.Text = tank.Title;
        Start[!CVUI_InputField.HeaderProperty] = Term.Binding(() => $"{LocalizeHelper.Get("dive_details/start_pressure")} ({TankView.PressureUnit})");
        End[!CVUI_InputField.HeaderProperty] = Term.Binding(() => $"{LocalizeHelper.Get("dive_details/end_pressure")} ({TankView.PressureUnit})");
        _start.Show([dive]);
        _end.Show([dive]);
        PressureUsed.Value = tank.PressureUsed;

        // The high-pressure tanks of a rebreather have no gas of their own.
        Gas.IsVisible = !tank.IsRebreatherTank;
        if (!tank.IsRebreatherTank)
        {
            Gases.ItemsSource = tank.Gases;
            Gases.SelectedIndex = tank.GasIndex;
            Gases.IsEnabled = DiveEdits.MayEdit([dive]);
            Consumption.Value = tank.Consumption;
            AverageDepth.Value = tank.AverageDepth;
            Transmitter.Value = DisplayText.Escape(tank.Transmitter);
        }

        _isShowing = false;
    }

    public void BeginEdit()
    {
        // The fields of a new panel cannot take the keyboard before they have been laid out.
        UpdateLayout();
        StartPressure.Focus();
    }

    /// <summary>Saves what was typed, since the tank is no longer shown.</summary>
    public void Leave()
    {
        _start.Show([]);
        _end.Show([]);
    }

    private EditableText Connect(CVUI_InputField labelled, TextBox field, Func<TankView, string> shown, bool isStart)
    {
        // The pressure is read afresh from the given dive, and is empty if Tank.Of finds no tank
        // there. Saving goes to the Tank held at that moment.
        var text = new EditableText(dive => Tank.Of(dive) is { } tank ? shown(tank) : "", (_, typed) => Tank.SetPressure(_cache, isStart, typed))
        {
            Unit = () => TankView.PressureUnit,
            FindFault = TankView.FindFault,
        };
        // After an undo, TextUndo compares the field with its former text to place the caret, so
        // the Changed handler below must fill the field immediately.
        TextUndo.Connect(field, text);
        var isShowing = false;
        text.Changed += () =>
        {
            isShowing = true;
            field.Fill(text.Text);
            field.IsReadOnly = text.IsReadOnly;
            labelled[!CVUI_InputField.ValidationTextProperty] = Term.Binding(text.Fault);
            isShowing = false;
        };
        field.TextChanged += (_, _) =>
        {
            if (!isShowing) text.Edit(field.Text ?? "");
        };
        field.LostFocus += (_, _) => text.Commit();
        field.KeyDown += (_, e) =>
        {
            // The key is not marked as handled, and the focus stays in the field.
            if (e.Key == Key.Enter) text.Commit();
        };
        return text;
    }
}
