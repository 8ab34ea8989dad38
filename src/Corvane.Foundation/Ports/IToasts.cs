namespace Corvane.Foundation;

public enum ToastKind
{
    Info,

    /// <summary>For work that is going on; shown in the accent colour.</summary>
    Active,
    Error,
}

/// <summary>Short notices, most of which go by themselves. They may come from any thread.</summary>
public interface IToasts
{
    /// <param name="icon">Names a glyph of the icon font.</param>
    void Show(string text, ToastKind kind = ToastKind.Info, string icon = "", Action? onClick = null);

    /// <summary>For what the diver must not miss, who may be away. The same notice doesn't come twice.</summary>
    void ShowUntilClicked(string text);

    /// <summary>The notice stays until the task ends, however that ends, and a click does not let it go.</summary>
    void ShowWhile(Task task, string text, ToastKind kind = ToastKind.Info);
}

public sealed class SilentToasts : IToasts
{
    public void Show(string text, ToastKind kind = ToastKind.Info, string icon = "", Action? onClick = null)
        => LogManager.Trace($"Notice without a screen: {text}", LogManager.LOGLEVEL.GENERAL);

    public void ShowUntilClicked(string text) => Show(text);

    public void ShowWhile(Task task, string text, ToastKind kind = ToastKind.Info) => Show(text, kind);
}
