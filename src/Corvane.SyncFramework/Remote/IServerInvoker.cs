namespace Corvane.SyncFramework;

/// <summary>Calls the functions of the cloud.</summary>
public interface IServerInvoker
{
    /// <param name="payload">The request as JSON.</param>
    Task<InvokeResponse> Invoke(string apiFunction, AccessCredentials credentials, string payload);
}
