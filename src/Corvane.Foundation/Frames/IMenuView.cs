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

/// <summary>A frame built when it is first opened, and again after one that is destroyed on closing.</summary>
public sealed class DeferredFrame(Func<Frame?> frameInstantiator) : IMenuView
{
    private Frame? _frame;

    public Frame? Frame => _frame is { IsDestroyed: false } ? _frame : null;

    public void Open()
    {
        _frame = Frame ?? frameInstantiator();
        _frame?.Open();
    }

    public void Close() => Frame?.Close();

    public bool IsOpen() => Frame?.IsOpen() ?? false;
}
