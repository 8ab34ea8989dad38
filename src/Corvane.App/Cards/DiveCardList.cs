using Avalonia.Controls;
using Avalonia.Controls.Templates;

namespace Corvane.App.Cards;

/// <summary>
/// A list that reuses its cards for other dives while the diver scrolls. A plain list would throw away their contents and build them
/// again.
/// </summary>
public sealed class DiveCardList : ListBox
{
    protected override Type StyleKeyOverride => typeof(ListBox);

    protected override Control CreateContainerForItemOverride(object? item, int index, object? recycleKey) => new Card();

    protected override void PrepareContainerForItemOverride(Control container, object? item, int index)
    {
        base.PrepareContainerForItemOverride(container, item, index);
        ((Card)container).Show(item, ItemTemplate!);
    }

    /// <summary>Leaves the card as it is, out of sight, until it is used for another dive.</summary>
    protected override void ClearContainerForItemOverride(Control element)
    {
    }

    private sealed class Card : ListBoxItem
    {
        private IDataTemplate? _layout;

        protected override Type StyleKeyOverride => typeof(ListBoxItem);

        public void Show(object? dive, IDataTemplate layout)
        {
            DataContext = dive;
            ContentTemplate = null;
            if (_layout == layout) return;
            _layout = layout;
            Content = layout.Build(dive);
        }
    }
}
