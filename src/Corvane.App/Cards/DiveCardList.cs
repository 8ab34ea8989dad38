using Avalonia.Controls;

namespace Corvane.App.Cards;

/// <summary>A list that fills its cards anew as they scroll into view. A plain one would throw away what is in them and build it again.</summary>
public sealed class DiveCardList : ListBox
{
    protected override Type StyleKeyOverride => typeof(ListBox);

    protected override void PrepareContainerForItemOverride(Control container, object? item, int index)
    {
        base.PrepareContainerForItemOverride(container, item, index);
        var card = (ListBoxItem)container;
        (card.DataContext, card.ContentTemplate, card.Content) = (item, ItemTemplate, item);
    }

    /// <summary>The card waits, out of sight, for its next dive.</summary>
    protected override void ClearContainerForItemOverride(Control element)
    {
    }
}
