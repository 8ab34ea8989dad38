namespace Corvane.Foundation;

public enum ToastKind
{
    Info,

    /// <summary>Work that goes on: an accent mark.</summary>
    Active,
    Error,
}

/// <summary>Short notices that go by themselves.</summary>
public interface IToasts
{
    /// <summary>Callable from any thread. <paramref name="icon"/> names a glyph of the icon font.</summary>
    void Show(string text, ToastKind kind = ToastKind.Info, string icon = "", Action? onClick = null);
}

public sealed class SilentToasts : IToasts
{
    public void Show(string text, ToastKind kind = ToastKind.Info, string icon = "", Action? onClick = null)
        => LogManager.Trace($"Notice without a screen: {text}", LogManager.LOGLEVEL.GENERAL);
}
