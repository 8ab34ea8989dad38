using System.Diagnostics.CodeAnalysis;

namespace Corvane.Foundation;

/// <summary>Makes frames from the application's screen templates, whose names begin with "FAB_".</summary>
public static class FrameInstantiator
{
    /// <summary>A new frame, not open yet, in <paramref name="parent"/> or else in the window's own place for frames.</summary>
    public static Frame? Load(string template, IFramePlace? parent = null)
    {
        var frame = MachinePorts.FrameTemplates.Make(template, parent);
        if (frame is null)
            LogManager.Trace($"FrameInstantiator: Could not load template {template}", LogManager.LOGLEVEL.ERROR);
        else
            FrameRegistrar.Register(frame);
        return frame;
    }

    public static bool TryLoad<T>(
        string template,
        [NotNullWhen(true)] out Frame? frame,
        [NotNullWhen(true)] out T? controller,
        IFramePlace? parent = null) where T : class
    {
        frame = Load(template, parent);
        controller = frame?.GetController<T>();
        return frame is not null && controller is not null;
    }
}

/// <summary>Announces new frames to the frame controller.</summary>
public static class FrameRegistrar
{
    public static event Action<Frame>? OnRegister;

    public static void Register(Frame frame) => OnRegister?.Invoke(frame);
}
