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

    public void Close() => Frame?.Close();

    public bool IsOpen() => Frame?.IsOpen() ?? false;
}
