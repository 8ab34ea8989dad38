using Avalonia.Controls;
using Avalonia.Controls.Templates;

namespace Corvane.App.Cards;

/// <summary>A list that fills its cards anew as they scroll into view. A plain one would throw away what is in them and build it again.</summary>
public sealed class DiveCardList : ListBox
{
    protected override Type StyleKeyOverride => typeof(ListBox);

    protected override Control CreateContainerForItemOverride(object? item, int index, object? recycleKey) => new Card();

    protected override void PrepareContainerForItemOverride(Control container, object? item, int index)
    {
        base.PrepareContainerForItemOverride(container, item, index);
        ((Card)container).Show(item, ItemTemplate!);
    }

    /// <summary>The card waits, out of sight, for its next dive.</summary>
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
