namespace Corvane.Foundation;

/// <summary>A view that a menu or a navigation bar opens and closes.</summary>
public interface IMenuView
{
    void Open();

    void Close();

    bool IsOpen();
}

/// <summary>A frame that exists already, as a menu view.</summary>
public sealed class FrameIMenuView(Frame frame) : IMenuView
{
    public void Open() => frame.Open();

    public void Close() => frame.Close();

    public bool IsOpen() => frame.IsVisible();
}
