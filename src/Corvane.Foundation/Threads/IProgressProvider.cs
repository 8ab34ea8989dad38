namespace Corvane.Foundation;

/// <summary>A long operation that tells how far it has come.</summary>
public interface IProgressProvider
{
    event EventHandler<ProgressEvent>? Progress;
}
