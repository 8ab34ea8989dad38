using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>Asks the functions of the cloud that sync records. What is asked and answered is in no log.</summary>
internal static class RemoteServiceOp
{
    /// <param name="function">That of <see cref="SyncConfig"/>, whatever its name in the cloud.</param>
    /// <param name="request">Becomes JSON.</param>
    public static Task<InvokeResponse> Invoke(string function, AccessCredentials credentials, object request, Formatting formatting = Formatting.None)
    {
        var config = OrrerySync.Config;
        return config.ServerInvoker.Invoke(config.APIFunctionMap[function], credentials, config.PayloadInjector.InjectBasics(request.ToJson(formatting)));
    }

    /// <summary>What the cloud has answered, or why it cannot be read.</summary>
    public static (T? Answer, string Failure) Read<T>(string json) where T : class
    {
        try
        {
            return json.FromJson<T>() is { } answer ? (answer, "") : (null, "There is no answer.");
        }
        catch (JsonException ex)
        {
            return (null, ex.Message);
        }
    }
}
