namespace Corvane.Foundation;

/// <summary>How a call of the cloud ended, unless its caller gave it up.</summary>
public enum CallOutcome
{
    Answered,

    /// <summary>The service answers with an error.</summary>
    Refused,

    /// <summary>There is no network, or something else than the service answers, or the answer breaks off.</summary>
    NotReached,

    /// <summary>For too long no byte has moved.</summary>
    TooLate,
}
