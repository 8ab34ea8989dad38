namespace Corvane.TestKit;

/// <summary>
/// One function of the cloud. A class that says what it answers is all that a new one takes: the <see cref="LocalCloud"/>
/// finds it, and has checked who calls before it asks.
/// </summary>
public abstract class CloudFunction
{
    /// <summary>Its names, each with its alias.</summary>
    public abstract IReadOnlyList<string> Names { get; }

    /// <summary>Somebody who has not signed in may call it. Then the call has no identity.</summary>
    public virtual bool IsForGuests => false;

    /// <summary>What it answers, which becomes JSON; a text is JSON already. An exception is the function's own failure.</summary>
    public abstract object? Answer(FunctionCall call);
}
