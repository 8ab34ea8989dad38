using System.Globalization;
using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>Day and time of day at which the dives began. Several dives move to the same day and keep their times, or to the same time and keep their days.</summary>
public partial class DiveStartButtons : UserControl, IDetailPart
{
    private DetailServices? _services;
    private IReadOnlyList<DiveLog> _dives = [];
    private DateTime _start;
    private bool _areDaysDifferent;
    private bool _areTimesDifferent;
    private TimeOfDayEntry _entry = new(default, TimeOfDayEntry.ClockForm.Full);

    /// <summary>What the picker for the time showed before the diver changed anything there.</summary>
    private (string? Hours, string? Minutes, int Clock) _begun;

    private bool _isShowing;

    public DiveStartButtons()
    {
        InitializeComponent();
        DateButton[!AutomationProperties.NameProperty] = Term.Binding("common/date");
        TimeButton[!AutomationProperties.NameProperty] = Term.Binding("common/time");
        foreach (var (button, begin) in new (Button, Action)[] { (DateButton, BeginDate), (TimeButton, BeginTime) })
        {
            FocusBefore.ReturnFrom((PopupFlyoutBase)button.Flyout!);
            button.Flyout!.Opened += (_, _) =>
            {
                if (!InputBefore.IsReturning) begin();
            };
        }

        Days.AddHandler(KeyDownEvent, UseKey, RoutingStrategies.Tunnel);
        Days.AddHandler(PointerReleasedEvent, (_, e) =>
        {
            if ((e.Source as Visual)?.FindAncestorOfType<CalendarDayButton>(includeSelf: true) is not null) _ = TakeDate();
        }, handledEventsToo: true);

        Hours.LostFocus += TypeTimeOnLeaving;
        Minutes.LostFocus += TypeTimeOnLeaving;
        Hours.AddHandler(TextInputEvent, GoToMinutes, RoutingStrategies.Tunnel);
        Hours.KeyDown += (_, e) => Step(e, _entry.StepHours);
        Minutes.KeyDown += (_, e) => Step(e, _entry.StepMinutes);
        Clock.SelectionChanged += (_, _) =>
        {
            if (_isShowing || Clock.SelectedIndex < 0) return;
            var form = (TimeOfDayEntry.ClockForm)Clock.SelectedIndex;
            TypeTime();
            _entry.SetForm(form);
            ShowTime();
        };
        Ok.Click += (_, _) => _ = TakeTime();
    }

    private DateTime? ShownDay => _areDaysDifferent ? null : _start.Date;

    private (string? Hours, string? Minutes, int Clock) Entered => (Hours.Text, Minutes.Text, Clock.SelectedIndex);

    void IDetailPart.Connect(DetailServices services) => _services = services;

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        _dives = dives;
        IsEnabled = DiveEdits.MayEdit(dives);
        if (dives is not [var dive, ..]) return;
        var isDayUntouched = Days.SelectedDate == ShownDay;
        var hasMoved = _start != dive.DiveLogDetails.DiveDate;
        _start = dive.DiveLogDetails.DiveDate;
        _areDaysDifferent = AreDifferent(start => start.Date);
        _areTimesDifferent = AreDifferent(start => (start.Hour, start.Minute));
        DateButton.Content = _areDaysDifferent ? LocalizeHelper.Get("dive_details/different_days") : UnitFormatter.FormatDateString(_start, Settings.DateFormat);
        TimeButton.Content = _areTimesDifferent ? LocalizeHelper.Get("dive_details/different_times") : UnitFormatter.FormatTime(_start, Settings.TimeFormat);
        // An open picker would put back what has changed elsewhere.
        if (hasMoved && isDayUntouched && DateButton.Flyout!.IsOpen) BeginDate();
        if (hasMoved && TimeButton.Flyout!.IsOpen) FollowStart();

        bool AreDifferent<T>(Func<DateTime, T> part) => dives.Select(one => part(one.DiveLogDetails.DiveDate)).Distinct().Skip(1).Any();
    }

    /// <summary>
    /// Takes the selected day with Enter or Space. The arrow keys alone don't take it, since they select every day on their way.
    /// </summary>
    private void UseKey(object? sender, KeyEventArgs e)
    {
        if (e.Source is not CalendarDayButton) return;
        switch (e.Key)
        {
            case Key.Enter or Key.Space:
                _ = TakeDate();
                break;
            // By itself the calendar turns to another month and leaves the selected day behind.
            case Key.PageUp or Key.PageDown when Days.SelectedDate is { } day:
                day = day.AddMonths(e.Key == Key.PageDown ? 1 : -1);
                (Days.DisplayDate, Days.SelectedDate) = (day, day);
                break;
            default:
                return;
        }

        e.Handled = true;
    }

    private void BeginDate() => (Days.DisplayDate, Days.SelectedDate) = (_start.Date, ShownDay);

    private async Task TakeDate()
    {
        if (Days.SelectedDate is not { } date) return;
        DateButton.Flyout!.Hide();
        await Write(_areDaysDifferent, dives => DiveEdits.SetDate(_services!.Cache, dives, date));
    }

    private void BeginTime()
    {
        var format = LocalizeHelper.CurrentCulture.DateTimeFormat;
        (Am.Content, Pm.Content) = (Designator(format.AMDesignator, "AM"), Designator(format.PMDesignator, "PM"));
        Separator.Text = format.TimeSeparator;
        ShowStart();
        Hours.Focus();
        Hours.SelectAll();

        // Many languages have no words for AM and PM.
        static string Designator(string designator, string otherwise) => designator.Length > 0 ? designator : otherwise;
    }

    private void ShowStart()
    {
        _entry = TimeOfDayEntry.Begin(_start.TimeOfDay);
        ShowTime();
        _begun = Entered;
    }

    /// <summary>Shows the new start, but leaves a time that the diver is typing. Undo leads from there to the new one.</summary>
    private void FollowStart()
    {
        var (entered, entry, isUntouched) = (Entered, _entry, Entered == _begun);
        ShowStart();
        if (isUntouched)
        {
            // What is typed next takes its place, as when the picker was opened.
            foreach (var field in new[] { Hours, Minutes }.Where(field => field.IsFocused)) field.SelectAll();
            return;
        }

        _entry = entry;
        Hours.Fill(Hours.Text ?? "", entered.Hours ?? "");
        Minutes.Fill(Minutes.Text ?? "", entered.Minutes ?? "");
        ShowClock();
    }

    /// <summary>Not when this control is moved to another place in the window, where the diver goes on in the middle of a number.</summary>
    private void TypeTimeOnLeaving(object? sender, FocusChangedEventArgs e)
    {
        if (this.IsAttachedToVisualTree()) TypeTime();
    }

    private void TypeTime()
    {
        _entry.Type(Hours.Text, Minutes.Text);
        ShowTime();
    }

    /// <summary>Goes on to the minutes when the diver types the sign between hours and minutes.</summary>
    private void GoToMinutes(object? sender, TextInputEventArgs e)
    {
        if (e.Text != ":" && e.Text != Separator.Text) return;
        Minutes.Focus();
        Minutes.SelectAll();
        e.Handled = true;
    }

    private void Step(KeyEventArgs e, Action<int> step)
    {
        if (e.Key is not (Key.Up or Key.Down)) return;
        TypeTime();
        step(e.Key == Key.Up ? 1 : -1);
        ShowTime();
        e.Handled = true;
    }

    private async Task TakeTime()
    {
        TypeTime();
        TimeButton.Flyout!.Hide();
        var time = _entry.Time;
        await Write(_areTimesDifferent, dives => DiveEdits.SetTimeOfDay(_services!.Cache, dives, time));
    }

    private async Task Write(bool areDifferent, Action<IEnumerable<string>> write)
    {
        var dives = _dives;
        if (areDifferent && !await DiveEdits.MayReplaceDifferent(dives.Count)) return;
        write(dives.Select(DiveLogSerialNumberUtil.GetDiveID));
        ((IDetailPart)this).Show(_dives);
    }

    private void ShowTime()
    {
        Hours.Text = _entry.Hours.ToString("00", CultureInfo.InvariantCulture);
        Minutes.Text = _entry.Minutes.ToString("00", CultureInfo.InvariantCulture);
        ShowClock();
    }

    private void ShowClock()
    {
        _isShowing = true;
        Clock.SelectedIndex = (int)_entry.Form;
        _isShowing = false;
    }
}
