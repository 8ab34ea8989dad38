namespace Corvane.Foundation;

/// <summary>A frame that is built when it is first opened, and built anew if closing has destroyed it.</summary>
public sealed class DeferredFrame(Func<Frame?> frameInstantiator) : IMenuView
{
    private Frame? _frame;

    public Frame? Frame => _frame is { IsDestroyed: false } ? _frame : null;

    public void Open()
    {
        _frame = Frame ?? frameInstantiator();
        _frame?.Open();
    }

    /// <summary>Opens the frame below whatever is open.</summary>
    public void OpenBelow()
    {
        _frame = Frame ?? frameInstantiator();
        _frame?.OpenBelow();
    }

    public void Close() => Frame?.Close();

    /// <summary>Closes the frame and leaves open what lies on it.</summary>
    public void CloseBelow() => Frame?.CloseBelow();

    public bool IsOpen() => Frame?.IsOpen() ?? false;
}
