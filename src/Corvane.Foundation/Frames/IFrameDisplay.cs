namespace Corvane.Foundation;

/// <summary>What a frame puts on screen.</summary>
public interface IFrameDisplay
{
    /// <summary>The screen itself is shown, though something around it may be hidden.</summary>
    bool IsVisible { get; }

    bool IsOnScreen { get; }

    /// <summary>The screen and the objects that it works with, by whose types a frame is found.</summary>
    IEnumerable<object> Controllers { get; }

    void Show();

    void Hide();

    void EnableBackButtons(bool enable, bool show);

    /// <summary>Takes the screen out of the window for good.</summary>
    void Remove();
}

/// <summary>A part of the window that holds frames.</summary>
public interface IFramePlace
{
    void Add(IFrameDisplay display);
}
