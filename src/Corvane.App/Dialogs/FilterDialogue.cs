using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Corvane.App.Widgets;

namespace Corvane.App.Dialogs;

/// <summary>Asks for one of many options, which the diver finds by typing a part of it.</summary>
public static class FilterDialogue
{
    /// <summary>
    /// Answers the chosen option, or none when the diver cancels. With <paramref name="closeOnPick"/> a click is enough, otherwise OK
    /// confirms it.
    /// </summary>
    public static Task<string?> Show(WindowDialogs dialogs, string title, IReadOnlyList<string> options, IDataTemplate? template = null, bool closeOnPick = true)
        => dialogs.Open<string>(answer =>
        {
            var list = new ScrollerFilter
            {
                Items = options,
                ItemTemplate = template,
                FilterFunction = text => [.. options.Where(option => option.IsFoundBy(text))],
            };
            // The dialog is as high for one option as for many, if the window has the room.
            var room = new Panel { Children = { new Control { Height = 320 }, list } };
            var card = new DialogCard { Heading = title, Extra = room, EscapeDismisses = true, ClickBesideDismisses = true, Start = list.FilterBox };
            card.AddButton("common/cancel", () => answer(null));
            if (closeOnPick)
            {
                list.Picked += option => answer((string)option);
                return card;
            }

            var confirm = card.AddMainButton("common/ok", () => answer((string?)list.SelectedItem));
            confirm.IsEnabled = false;
            list.List.SelectionChanged += (_, _) => confirm.IsEnabled = list.SelectedItem is not null;
            return card;
        });
}
