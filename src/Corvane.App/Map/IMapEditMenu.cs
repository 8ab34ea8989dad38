using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>What a menu over the map lets the diver edit.</summary>
internal interface IMapEditMenu
{
    /// <summary>For a diver who leaves with something typed that is not saved; none when there is nothing to save.</summary>
    Alert? FindQuestion();

    /// <summary>Answers whether it is saved.</summary>
    /// <param name="unanswered">Cancelled when nobody answers questions any more.</param>
    Task<bool> SaveChanges(CancellationToken unanswered);

    /// <param name="name">Of what was edited, as it stands.</param>
    protected static Alert AskToSave(string name, EditedPosition position, string title)
    {
        var text = LocalizeHelper.Format("gps/f_save_changed_0", DisplayText.Escape(name));
        if (position.Value is null) text += " " + LocalizeHelper.Get("gps/position_stays");
        // A click beside it would lose what was typed.
        return new Alert(text, title, AlertIcon.Info, "file/save", "gps/do_not_save") { Modal = true };
    }
}
