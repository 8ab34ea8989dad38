namespace Corvane.Foundation;

/// <summary>A menu view that is made only when it is first opened, or needed elsewhere.</summary>
public sealed class DeferredMenuView(Lazy<IMenuView> view) : IMenuView
{
    public void Open() => view.Value.Open();

    public void Close()
    {
        if (view.IsValueCreated) view.Value.Close();
    }

    public bool IsOpen() => view.IsValueCreated && view.Value.IsOpen();
}
