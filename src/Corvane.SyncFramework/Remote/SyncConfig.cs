namespace Corvane.SyncFramework;

/// <summary>What the framework needs of the application.</summary>
public sealed class SyncConfig
{
    // The functions for which the framework asks, whatever their names in the cloud.
    public const string SYNC_TABLE_RESOLVER_ID = "SYNC_TABLE_RESOLVER";
    public const string SYNC_QUERY_TABLE_ID = "SYNC_TABLE_QUERY";

    /// <param name="storeDeltaType">The type of the deltas that the application stores.</param>
    /// <param name="apiFunctionMap">The names of the functions in the cloud.</param>
    public SyncConfig(IServerInvoker serverInvoker, IPayloadInjector payloadInjector, Type storeDeltaType, IReadOnlyDictionary<string, string> apiFunctionMap)
    {
        if (!storeDeltaType.IsAssignableTo(typeof(IStoreDelta)))
            throw new ArgumentException("The type passed in must implement the IStoreDelta interface", nameof(storeDeltaType));
        foreach (var key in new[] { SYNC_TABLE_RESOLVER_ID, SYNC_QUERY_TABLE_ID })
        {
            if (!apiFunctionMap.ContainsKey(key)) throw new ArgumentException("ApiFunctionMap must contain the key " + key, nameof(apiFunctionMap));
        }

        (ServerInvoker, PayloadInjector, StoreDeltaType, APIFunctionMap) = (serverInvoker, payloadInjector, storeDeltaType, apiFunctionMap);
    }

    public IServerInvoker ServerInvoker { get; }
    public IPayloadInjector PayloadInjector { get; }
    public Type StoreDeltaType { get; }
    public IReadOnlyDictionary<string, string> APIFunctionMap { get; }
}
