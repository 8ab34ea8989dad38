namespace Corvane.SyncFramework;

/// <summary>Calls functions with the keys that it is given, for a program without a way to the cloud of its own.</summary>
public sealed class LambdaServerInvoker(CloudDeployment deployment) : IServerInvoker
{
    private const int NoAnswer = -1;

    private readonly LambdaInvoker _invoker = new(deployment);

    public async Task<InvokeResponse> Invoke(string apiFunction, AccessCredentials credentials, string payload)
    {
        var keys = new TemporaryCredentials(credentials.AccessKeyId ?? "", credentials.SecretAccessKey ?? "", credentials.SessionToken ?? "", DateTime.MaxValue);
        // Nobody renews them.
        var answer = await _invoker.InvokeLambdaFunctionAsync(apiFunction, payload, new(() => keys, _ => Task.FromResult(new Renewal(null)))).ConfigureAwait(false);
        return answer switch
        {
            { IsAnswered: true, HasFunctionFailed: false } => new(0, "Success", answer.Text),
            { IsAnswered: true } => new(NoAnswer, answer.ErrorType, answer.Text),
            _ => new(answer.Status == 0 ? NoAnswer : answer.Status, answer.Reason, answer.Text),
        };
    }
}
