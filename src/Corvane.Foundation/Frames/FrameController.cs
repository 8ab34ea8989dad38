using System.Diagnostics.CodeAnalysis;

namespace Corvane.Foundation;

/// <summary>Opens and closes the application's frames and finds them again by the type of their controller.</summary>
public sealed class FrameController : IDisposable
{
    private readonly List<Frame> _frames = [];

    public FrameController() => FrameRegistrar.OnRegister += Register;

    public event Action<Frame>? OnFrameOpened;
    public event Action<Frame>? OnFrameClosed;
    public event Action<Frame>? OnFrameRegistered;

    public FrameStackController StackController { get; } = new();

    /// <summary>Opening a frame that lies deeper in the stack closes all that lie on it.</summary>
    public void Open(Frame? frame)
    {
        if (frame is null)
        {
            LogManager.Trace("FrameController: Open Frame is null.", LogManager.LOGLEVEL.ERROR);
            return;
        }

        frame.Show();
        if (StackController.IsInStack(frame))
        {
            CloseDownTo(frame);
            frame.Show();
        }
        else
        {
            StackController.Push(frame);
        }

        OnFrameOpened.Raise(frame);
        frame.RaiseOpened();
    }

    /// <summary>Puts the frame at the bottom of the stack, unless it is in the stack: going back leads to it in the end.</summary>
    public void OpenBelow(Frame frame)
    {
        if (StackController.IsInStack(frame)) return;
        if (StackController.StackCount == 0)
        {
            Open(frame);
            return;
        }

        StackController.PutBelow(frame);
        OnFrameOpened.Raise(frame);
    }

    /// <summary>Closes the frame and leaves open what lies on it.</summary>
    public void CloseBelow(Frame frame)
    {
        if (StackController.LastStackFrame == frame)
        {
            Close(frame);
            return;
        }

        if (!StackController.IsInStack(frame)) return;
        StackController.TakeOut(frame);
        CloseEach([frame]);
    }

    /// <summary>Closes the frame and, when it is in the stack, all that lie on it.</summary>
    public void Close(Frame? frame)
    {
        if (frame is null || !IsOpen(frame)) return;
        CloseEach(frame.IsStackable ? StackController.PopDownTo(frame) : [frame]);
    }

    /// <summary>Closes what lies on the frame; the frame itself stays open.</summary>
    public void CloseDownTo(Frame? frame)
    {
        if (IsOpen(frame)) CloseEach(StackController.PopToTargetFrame(frame));
    }

    public void CloseEntireStack() => Close(StackController.Bottom);

    public bool IsOpen([NotNullWhen(true)] Frame? frame)
        => frame is not null && (frame.IsStackable ? StackController.IsInStack(frame) : frame.IsVisible());

    /// <summary>Escape closes every frame that the diver sees and that allows it; answers whether there was one.</summary>
    public bool Escape()
    {
        var closing = _frames.Where(frame => frame.EscapeClosesFrame && frame.IsOnScreen()).ToList();
        closing.ForEach(Close);
        return closing.Count > 0;
    }

    /// <summary>The frame whose controller is a <typeparamref name="T"/>, the first when there are several.</summary>
    public Frame? GetFrameFromType<T>() where T : class => _frames.Find(frame => frame.GetController<T>() is not null);

    public bool TryGet<T>([NotNullWhen(true)] out Frame? frame, [NotNullWhen(true)] out T? controller) where T : class
    {
        frame = GetFrameFromType<T>();
        controller = frame?.GetController<T>();
        return frame is not null && controller is not null;
    }

    /// <summary>The frame that is there already, or a new one made from the template.</summary>
    public bool TryGetOrLoad<T>(
        string template,
        [NotNullWhen(true)] out Frame? frame,
        [NotNullWhen(true)] out T? controller,
        IFramePlace? parent = null) where T : class
        => TryGet(out frame, out controller) || FrameInstantiator.TryLoad(template, out frame, out controller, parent);

    public void Dispose() => FrameRegistrar.OnRegister -= Register;

    private void Register(Frame frame)
    {
        frame.Owner = this;
        if (!_frames.Contains(frame)) _frames.Add(frame);
        OnFrameRegistered.Raise(frame);
    }

    private void CloseEach(IReadOnlyList<Frame> frames)
    {
        foreach (var frame in frames)
        {
            frame.Hide();
            OnFrameClosed.Raise(frame);
            frame.RaiseClosed();
            if (!frame.DestroyOnClose) continue;
            _frames.Remove(frame);
            frame.Destroy();
        }
    }
}
