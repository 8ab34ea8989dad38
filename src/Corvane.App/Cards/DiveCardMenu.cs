/*
 * Fills a flyout in its constructor with two radio groups, split by a separator. A layout click
 * writes the chosen type to the feed; an order click calls the given sort callback and then
 * relabels the orders from the state of their columns.
 */
using Avalonia.Controls;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.LogBook.Cards;

namespace Corvane.App.Cards;

/// <summary>
/// The menu for the layout and the order of the cards. It stays open after a click, since a second click on an order reverses it.
/// </summary>
internal sealed class DiveCardMenu : MenuFlyout
{
    private static readonly (DiveCardType Type, string Name)[] Layouts =
    [
        (DiveCardType.Small, "dive_list/cards_small"),
        (DiveCardType.Medium, "dive_list/cards_medium"),
        (DiveCardType.Graph, "dive_list/cards_graph"),
    ];

    public DiveCardMenu(DiveFeedWindowController feed, Action<DiveCardOrder> sort)
    {
        Placement = PlacementMode.BottomEdgeAlignedRight;
        FocusBefore.ReturnFrom(this);
        foreach (var (type, name) in Layouts)
        {
            var item = new MenuItem { Header = LocalizeHelper.Get(name), ToggleType = MenuItemToggleType.Radio, GroupName = "layout", StaysOpenOnClick = true };
            item.IsChecked = feed.DiveListType == type;
            item.Click += (_, _) => feed.DiveListType = type;
            Items.Add(item);
        }

        Items.Add(new Separator());
        // The list must be made here: a lazy query would build new items each time it is run, and
        // ShowOrder would then label items that aren't in the menu.
        var orders = DiveCardOrder.All.Select(order => (Order: order, Item: new MenuItem { ToggleType = MenuItemToggleType.Radio, GroupName = "order", StaysOpenOnClick = true })).ToList();
        foreach (var (order, item) in orders)
        {
            item.Click += (_, _) =>
            {
                // Sorting comes first, since ShowOrder reads the marks of the columns afterwards.
                sort(order);
                ShowOrder();
            };
            Items.Add(item);
        }

        ShowOrder();

        void ShowOrder()
        {
            foreach (var (order, item) in orders)
            {
                item.Header = LocalizeHelper.Get(order.Name) + order.Column.OrderMark;
                // A column with an empty mark isn't the one sorted by.
                item.IsChecked = order.Column.OrderMark.Length > 0;
            }
        }
    }
}
