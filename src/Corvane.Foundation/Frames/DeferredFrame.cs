namespace Corvane.Foundation;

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

    /// <summary>Opens it below whatever is open.</summary>
    public void OpenBelow()
    {
        _frame = Frame ?? frameInstantiator();
        _frame?.OpenBelow();
    }

    public void Close() => Frame?.Close();

    /// <summary>Leaves open what lies on it.</summary>
    public void CloseBelow() => Frame?.CloseBelow();

    public bool IsOpen() => Frame?.IsOpen() ?? false;
}
