namespace Corvane.Foundation;

/// <summary>Makes the frames that are opened by name.</summary>
public interface IFrameTemplates
{
    /// <summary>A new frame, or none when no template has the name.</summary>
    /// <param name="place">None for the window's own place for frames.</param>
    Frame? Make(string name, IFramePlace? place);
}

public sealed class NoFrameTemplates : IFrameTemplates
{
    public Frame? Make(string name, IFramePlace? place) => null;
}
