using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>A menu over the map in which the diver edits a dive site or the point of a dive.</summary>
internal interface IMapEditMenu
{
    /// <summary>The question whether to save, for a diver who leaves the menu. None when there is nothing to save.</summary>
    Alert? FindQuestion();

    /// <summary>Answers whether the changes have been saved.</summary>
    Task<bool> SaveChanges();

    /// <param name="name">The name of what was edited, not yet escaped.</param>
    protected static Alert AskToSave(string name, EditedPosition position, string title)
    {
        var text = LocalizeHelper.Format("gps/f_save_changed_0", DisplayText.EscapeName(name));
        if (position.Value is null) text += " " + LocalizeHelper.Get("gps/position_stays");
        // Modal, since a click beside the question would lose what was typed.
        return new Alert(text, title, AlertIcon.Info, "file/save", "gps/do_not_save") { Modal = true };
    }
}
