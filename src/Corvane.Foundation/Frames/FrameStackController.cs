namespace Corvane.Foundation;

/// <summary>The navigation stack: frames that lie on each other, the last one opened on top.</summary>
public sealed class FrameStackController
{
    /// <summary>The top comes last.</summary>
    private readonly List<Frame> _frames = [];

    public int StackCount => _frames.Count;

    public Frame? LastStackFrame => _frames.LastOrDefault();

    public bool IsInStack(Frame frame) => _frames.Contains(frame);

    public void Push(Frame frame)
    {
        if (!frame.IsStackable || frame == LastStackFrame) return;
        if (LastStackFrame is { HideIfStacked: true } covered) covered.Hide();
        _frames.Add(frame);
    }

    /// <summary>Takes off the frame and all above it, top first, and shows the one that lay below.</summary>
    public IReadOnlyList<Frame> PopDownTo(Frame frame)
    {
        var popped = PopToTargetFrame(frame);
        if (_frames.Count > 0) popped.Add(Pop());
        LastStackFrame?.Show();
        return popped;
    }

    /// <summary>Takes off all that lies above the frame, top first.</summary>
    public List<Frame> PopToTargetFrame(Frame frame)
    {
        var popped = new List<Frame>();
        while (LastStackFrame is { } top && top != frame) popped.Add(Pop());
        return popped;
    }

    public string StackInfoString()
        => $"StackSize[{StackCount}]\nStack[{string.Concat(_frames.Select(frame => $"\n{frame.Name},"))}]";

    internal Frame? Bottom => _frames.FirstOrDefault();

    internal void PutBelow(Frame frame) => _frames.Insert(0, frame);

    internal void TakeOut(Frame frame) => _frames.Remove(frame);

    private Frame Pop()
    {
        var top = _frames[^1];
        _frames.RemoveAt(_frames.Count - 1);
        return top;
    }
}
