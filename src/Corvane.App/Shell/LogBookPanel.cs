using Avalonia.Controls;

namespace Corvane.App.Shell;

/// <summary>A part of the log book that the diver can put elsewhere on the screen. It stays the same wherever it stands, with all that is typed or chosen in it.</summary>
public sealed class LogBookPanel : Decorator
{
    /// <summary>What layout files call it.</summary>
    public string Key { get; set; } = "";

    /// <summary>Its name for the diver, a term.</summary>
    public string Title { get; set; } = "";
}
