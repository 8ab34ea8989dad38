namespace Corvane.Connector;

/// <summary>Why the radio can't do what it was asked to do.</summary>
/// <param name="code">One of <see cref="LinkStatusCode"/>.</param>
/// <param name="term">A sentence that helps a diver.</param>
public sealed class RadioException(int code, string term) : Exception(LocalizeHelper.Get(term))
{
    public int Code => code;
}
