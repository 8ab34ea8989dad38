using Avalonia.Controls;
using Corvane.App.Dialogs;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.LegacyComputers;

/// <summary>
/// Lets the diver tick the dives to fetch from an older dive computer. Those that the log book has already are listed only on
/// request.
/// </summary>
public static class DiveChoice
{
    /// <summary>Answers the ticked dives, or none when the diver cancels.</summary>
    /// <param name="dives">All dives on the dive computer, of which some are new.</param>
    /// <param name="cancellation">Cancelled when the dive computer is no longer connected.</param>
    public static async Task<IReadOnlyList<ManifestRecord>?> Show(ManifestCheckboxListVo dives, CancellationToken cancellation) => MachinePorts.Dialogs is WindowDialogs dialogs
        ? await dialogs.Open<IReadOnlyList<ManifestRecord>>(answer => MakeCard(dives, answer), cancellation)
        : null;

    private static DialogCard MakeCard(ManifestCheckboxListVo dives, Action<IReadOnlyList<ManifestRecord>?> answer)
    {
        var boxes = dives.ManifestRecordDtos.Select(dive => new CheckBox { Content = dive.DialogBoxName, IsVisible = !dive.DownloadedPreviously, Tag = dive }).ToList();
        // The margin is for the scroll bar, which would cover the ends of the texts.
        var list = new StackPanel { Margin = new(0, 0, 12, 0) };
        list.Children.AddRange(boxes);
        var content = new DockPanel();
        if (boxes.Exists(box => !box.IsVisible)) content.Children.Add(MakeSwitch(boxes));
        content.Children.Add(new ScrollViewer { Content = list });

        var card = new DialogCard { Heading = "dive_list/dives", Extra = content, EscapeDismisses = true, Start = boxes.Find(box => box.IsVisible) };
        card.AddButton("common/select_all", () => TickAll(boxes.FindAll(box => box.IsVisible)));
        card.AddButton("common/cancel", () => answer(null));
        var confirm = card.AddMainButton("common/ok", () => answer([.. boxes.Where(IsTicked).Select(box => ((ManifestRecordDto)box.Tag!).ManifestRecord)]));
        confirm.IsEnabled = false;
        foreach (var box in boxes) box.IsCheckedChanged += (_, _) => confirm.IsEnabled = boxes.Exists(IsTicked);
        return card;
    }

    private static RowSwitchButton MakeSwitch(List<CheckBox> boxes)
    {
        var downloaded = boxes.FindAll(box => !box.IsVisible);
        var shows = new RowSwitchButton { Margin = new(-12, 0), [!ContentControl.ContentProperty] = Term.Binding("dc_bt/show_downloaded_dives") };
        DockPanel.SetDock(shows, Avalonia.Controls.Dock.Top);
        shows.OnValueChanged += isOn =>
        {
            foreach (var box in downloaded)
            {
                // A dive that is hidden again must not stay ticked.
                (box.IsVisible, box.IsChecked) = (isOn, false);
            }
        };
        return shows;
    }

    /// <summary>Ticks all boxes or, if they are ticked already, none.</summary>
    private static void TickAll(List<CheckBox> boxes)
    {
        var isOn = !boxes.TrueForAll(IsTicked);
        foreach (var box in boxes) box.IsChecked = isOn;
    }

    private static bool IsTicked(CheckBox box) => box.IsChecked == true;
}
