using Corvane.SyncFramework;

namespace Corvane.LogBook.Cloud;

/// <summary>Tells the sync framework what it needs of the application.</summary>
internal static class OrrerySyncSetup
{
    private static readonly Dictionary<string, string> APIFunctionsMap = new()
    {
        [SyncConfig.SYNC_TABLE_RESOLVER_ID] = "user_table_resolver",
        [SyncConfig.SYNC_QUERY_TABLE_ID] = "user_table_query",
    };

    /// <param name="login">Without one every call ends with an error, and the changes wait.</param>
    public static void InitOrrerySync(LambdAuthLogin? login = null)
        => OrrerySync.Init(new(new CVCLambdaServerInvoker(login), new CVCJsonPayloadInjector(), typeof(StoreDelta), APIFunctionsMap));
}
