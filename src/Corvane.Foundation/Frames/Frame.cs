namespace Corvane.Foundation;

/// <summary>One screen, panel, overlay or pop-up. The frame controller opens and closes it.</summary>
public sealed class Frame(string name, IFrameDisplay display)
{
    /// <summary>The controller has opened the frame, or closed it in the case of <see cref="OnClosed"/>.</summary>
    public event Action? OnOpened;
    public event Action? OnClosed;

    /// <summary>The frame has appeared, also because one that covered it is gone. <see cref="OnHide"/> is the opposite.</summary>
    public event Action? OnShow;
    public event Action? OnHide;

    /// <summary>One of its back buttons was pressed; it closes right after.</summary>
    public event Action? OnBack;

    public string Name { get; } = name;

    /// <summary>Takes part in the navigation stack.</summary>
    public bool IsStackable { get; set; }

    /// <summary>Disappears while another frame lies on it in the stack.</summary>
    public bool HideIfStacked { get; set; } = true;

    public bool EscapeClosesFrame { get; set; } = true;

    /// <summary>Closing it removes it for good: the next opening starts with a fresh view.</summary>
    public bool DestroyOnClose { get; init; }

    public bool IsDestroyed { get; private set; }

    internal FrameController? Owner { get; set; }

    public void Open() => Owner?.Open(this);

    public void Close() => Owner?.Close(this);

    /// <inheritdoc cref="FrameController.OpenBelow"/>
    public void OpenBelow() => Owner?.OpenBelow(this);

    /// <inheritdoc cref="FrameController.CloseBelow"/>
    public void CloseBelow() => Owner?.CloseBelow(this);

    public bool IsOpen() => Owner?.IsOpen(this) ?? IsVisible();

    public bool IsVisible() => display.IsVisible;

    /// <summary>The diver can see it: neither it nor anything around it is hidden.</summary>
    public bool IsOnScreen() => display.IsOnScreen;

    public void Show()
    {
        display.Show();
        OnShow.Raise();
    }

    public void Hide()
    {
        display.Hide();
        OnHide.Raise();
    }

    /// <summary>The screen's controller of type <typeparamref name="T"/>, or none.</summary>
    public T? GetController<T>() where T : class => display.Controllers.OfType<T>().FirstOrDefault();

    public void EnableBackButtons(bool enable = true, bool show = true) => display.EnableBackButtons(enable, show || enable);

    public void GoBack()
    {
        OnBack.Raise();
        Close();
    }

    public void Destroy()
    {
        IsDestroyed = true;
        display.Remove();
    }

    internal void RaiseOpened() => OnOpened.Raise();

    internal void RaiseClosed() => OnClosed.Raise();
}
