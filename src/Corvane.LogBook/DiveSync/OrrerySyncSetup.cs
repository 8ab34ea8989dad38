using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// Tells the sync framework what it needs of the application. There is no cloud for its records yet: every call ends with an error, and
/// their changes wait.
/// </summary>
internal static class OrrerySyncSetup
{
    private static readonly Dictionary<string, string> APIFunctionsMap = new()
    {
        [SyncConfig.SYNC_TABLE_RESOLVER_ID] = "user_table_resolver",
        [SyncConfig.SYNC_QUERY_TABLE_ID] = "user_table_query",
    };

    public static void InitOrrerySync() => OrrerySync.Init(new(new UnreachableServer(), new PlainPayload(), typeof(StoreDelta), APIFunctionsMap));

    private sealed class UnreachableServer : IServerInvoker
    {
        public Task<InvokeResponse> Invoke(string apiFunction, AccessCredentials credentials, string payload)
            => Task.FromResult(new InvokeResponse(-1, $"There is no cloud for {apiFunction}."));
    }

    private sealed class PlainPayload : IPayloadInjector
    {
        public string InjectAppVersion(string payload) => payload;

        public string InjectNetVersion(string payload, int netVersion) => payload;

        public string InjectDeviceId(string payload) => payload;

        public string InjectOs(string payload) => payload;

        public string InjectBasics(string payload) => payload;

        public string InjectResponseType(string payload, int responseType) => payload;
    }
}
