namespace Corvane.SyncFramework;

/// <summary>How the call of a function in the cloud ended.</summary>
/// <param name="Code">0 when it went well.</param>
/// <param name="Message">What happened, in a few words.</param>
/// <param name="JsonPayload">What the function has answered.</param>
public sealed record InvokeResponse(int Code, string Message, string JsonPayload = "")
{
    public IReadOnlyList<string> Messages { get; init; } = [];
}
