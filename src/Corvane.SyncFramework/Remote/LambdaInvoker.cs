namespace Corvane.SyncFramework;

/// <summary>The one way to the functions of the cloud.</summary>
public sealed class LambdaInvoker(CloudDeployment deployment)
{
    /// <summary>A function takes no more bytes, and answers with no more.</summary>
    public const int LongestPayload = 6 * 1024 * 1024;

    /// <param name="functionName">With its alias.</param>
    /// <param name="payload">JSON.</param>
    /// <param name="credentials">Those of the account for which the call is made, or a guest's.</param>
    /// <param name="longestSilence">That of <see cref="CloudRequest"/> unless given.</param>
    /// <exception cref="OperationCanceledException">The caller gives it up.</exception>
    public Task<CloudAnswer> InvokeLambdaFunctionAsync(
        string functionName, string payload, CredentialSource credentials, TimeSpan? longestSilence = null, CancellationToken cancellation = default)
    {
        var address = new Uri(deployment.Functions, $"2015-03-31/functions/{Uri.EscapeDataString(functionName)}/invocations");
        var request = new CloudRequest(address, "application/json", payload) { SignedFor = ("lambda", deployment.Region) };
        if (longestSilence is not null) request = request with { LongestSilence = longestSilence.Value };
        return request.Send(credentials, cancellation);
    }

    /// <summary>Calls and waits, for a thread that has nothing else to do. Only the log tells how it ended.</summary>
    public void InvokeLambdaFunction(string functionName, string payload, CredentialSource credentials)
    {
        var answer = Task.Run(() => InvokeLambdaFunctionAsync(functionName, payload, credentials)).GetAwaiter().GetResult();
        LogManager.Trace($"{functionName}: {answer.Outcome} {answer.Reason}", answer.IsAnswered ? LogManager.LOGLEVEL.DEBUG : LogManager.LOGLEVEL.ERROR);
    }
}
