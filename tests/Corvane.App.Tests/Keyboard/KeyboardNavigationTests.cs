/*
 * Covers three parts of keyboard control: the repeat of a held key, turning over tabs with Ctrl,
 * and Enter as the way through a form. The repeat runs on a PumpedMainLoop, whose time moves only
 * when the test advances it, so exact counts can be expected. The other two attach a controller to
 * a window or panel and send key presses through the headless window.
 */
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Corvane.App.Keyboard;
using Corvane.TestKit;

namespace Corvane.App.Tests.Keyboard;

public class KeyboardNavigationTests
{
    [AvaloniaFact]
    public void A_held_key_acts_at_once_then_after_half_a_second_and_then_twenty_times_a_second()
    {
        using var loop = new PumpedMainLoop();
        var held = new KeyRepeat(new Border());
        var moves = "";
        held.Press(Key.Down, () => moves += "d");
        // A second press of the key already held, as the system's own repeat sends it, must not
        // run its action.
        held.Press(Key.Down, () => moves += "the system's own");
        loop.Advance(TimeSpan.FromSeconds(0.49));
        Assert.Equal("d", moves);
        loop.Advance(TimeSpan.FromSeconds(0.12));
        // At 0.61 seconds the repeats of 0.5, 0.55 and 0.6 have joined the first d.
        Assert.Equal("dddd", moves);

        // Changing keys during the repeat brings no new half second of waiting: one u comes at
        // once and two more within 0.11 seconds.
        held.Press(Key.Up, () => moves += "u");
        loop.Advance(TimeSpan.FromSeconds(0.11));
        Assert.Equal("dddduuu", moves);
        held.Release();
        loop.Advance(TimeSpan.FromSeconds(2));
        Assert.Equal("dddduuu", moves);

        // The machine was busy until the delay was over, and the release still waits.
        held.Press(Key.Left, () => moves += "l");
        loop.Post(held.Release);
        // The clock jumps while the release is still queued, so PumpAll finds both a due repeat
        // and the release. A single l shows that the release wins.
        loop.Clock.Advance(TimeSpan.FromSeconds(0.5));
        loop.PumpAll();
        Assert.Equal("dddduuul", moves);
    }

    [AvaloniaFact]
    public void Ctrl_with_Tab_and_the_page_keys_turns_over_the_tabs_around()
    {
        // However long a key press takes here, the key isn't held.
        using var loop = new PumpedMainLoop();
        // The indices run from 0 to 3 with 1 hidden. Tab 2 has nothing to focus, yet the next key
        // press must still work from there.
        var tabs = new TabControl
        {
            Items =
            {
                new TabItem { Header = "1", Content = new TextBox() },
                new TabItem { Header = "Not for this dive", IsVisible = false, Content = new TextBox() },
                new TabItem { Header = "2", Content = new TextBlock { Text = "Nothing to do here" } },
                new TabItem { Header = "3", Content = new StackPanel { Children = { new TextBox { IsEnabled = false }, new TextBox { Name = "Free" } } } },
            },
        };
        var window = new Window { Content = tabs };
        _ = new PanelNavigationController(window);
        window.Show();
        // Nothing inside the tabs has been given the focus yet, so the first tab stays.
        Press(Key.Tab);
        Assert.Equal(0, tabs.SelectedIndex);
        Dispatcher.UIThread.RunJobs();
        ((Control)tabs.SelectedContent!).Focus();

        var visited = "";
        foreach (var (key, shift) in new[] { (Key.Tab, Key.None), (Key.PageDown, Key.None), (Key.Tab, Key.RightShift), (Key.PageUp, Key.None), (Key.Tab, Key.LeftShift) })
        {
            Press(key, shift);
            visited += tabs.SelectedIndex;
        }

        // Ctrl+Tab skips the hidden tab from 0 to 2, and PageDown goes on to 3. With the right
        // Shift, Tab still goes forward and wraps to 0; PageUp wraps back to 3, and only the left
        // Shift turns Tab round, to 2.
        Assert.Equal("23032", visited);
        Press(Key.Tab);
        Assert.Equal("Free", (window.FocusManager!.GetFocusedElement() as Control)?.Name);
        window.Close();

        void Press(Key key, Key shift = Key.None)
        {
            var modifiers = RawInputModifiers.Control | (shift == Key.None ? 0 : RawInputModifiers.Shift);
            // The modifiers don't tell the left Shift from the right, so the Shift key itself is
            // pressed first and released last.
            if (shift != Key.None) window.KeyPress(shift, modifiers, PhysicalKey.None, null);
            window.KeyPress(key, modifiers, PhysicalKey.None, null);
            window.KeyRelease(key, modifiers, PhysicalKey.None, null);
            if (shift != Key.None) window.KeyRelease(shift, RawInputModifiers.Control, PhysicalKey.None, null);
            Dispatcher.UIThread.RunJobs();
        }
    }

    [AvaloniaFact]
    public void Enter_leads_to_the_next_field_and_to_the_end_of_its_text_or_marks_its_number_unless_a_field_needs_it()
    {
        var (site, buddy, number, notes) = (new TextBox(), new TextBox { Text = "Ines" }, new TextBox { Text = "214" }, new TextBox { AcceptsReturn = true });
        var clicks = 0;
        var save = new Button();
        save.Click += (_, _) => clicks++;
        var area = new StackPanel { Children = { site, buddy, number, notes, save } };
        var window = new Window { Content = area };
        _ = new SelectableNavigationController(area);
        window.Show();

        site.Focus();
        window.Press(Key.Enter);
        // The caret stands behind the four letters of Ines with nothing selected, whereas the
        // number that follows is selected whole, so that typing replaces it.
        Assert.Equal((true, 4, ""), (buddy.IsFocused, buddy.CaretIndex, buddy.SelectedText));
        window.Press(Key.Enter);
        Assert.Equal("214", number.SelectedText);
        // The first Enter leads to the notes and the second stays there, because the field accepts
        // line breaks. Tab is then the way out.
        window.Press(Key.Enter, Key.Enter);
        Assert.True(notes.IsFocused);
        window.Press(Key.Tab, Key.Enter);
        Assert.Equal((true, 1), (save.IsFocused, clicks));
        window.Close();
    }
}
