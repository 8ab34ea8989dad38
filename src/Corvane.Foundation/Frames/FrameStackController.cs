namespace Corvane.Foundation;

/// <summary>The navigation stack: frames that lie on each other, the last one opened on top.</summary>
public sealed class FrameStackController
{
    private readonly Stack<Frame> _frames = new();

    public int StackCount => _frames.Count;

    public Frame? LastStackFrame => _frames.TryPeek(out var top) ? top : null;

    public bool IsInStack(Frame frame) => _frames.Contains(frame);

    public void Push(Frame frame)
    {
        if (!frame.IsStackable || frame == LastStackFrame) return;
        if (LastStackFrame is { HideIfStacked: true } covered) covered.Hide();
        _frames.Push(frame);
    }

    /// <summary>Takes off the frame and all above it, top first, and shows the one that lay below.</summary>
    public IReadOnlyList<Frame> PopDownTo(Frame frame)
    {
        var popped = PopToTargetFrame(frame);
        if (_frames.TryPop(out var target)) popped.Add(target);
        LastStackFrame?.Show();
        return popped;
    }

    /// <summary>Takes off all that lies above the frame, top first.</summary>
    public List<Frame> PopToTargetFrame(Frame frame)
    {
        var popped = new List<Frame>();
        while (LastStackFrame is { } top && top != frame) popped.Add(_frames.Pop());
        return popped;
    }

    public string StackInfoString()
        => $"StackSize[{StackCount}]\nStack[{string.Concat(_frames.Reverse().Select(frame => $"\n{frame.Name},"))}]";

    internal Frame? Bottom => _frames.LastOrDefault();
}
