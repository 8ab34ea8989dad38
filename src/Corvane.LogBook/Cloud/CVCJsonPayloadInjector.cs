using Corvane.SyncFramework;

namespace Corvane.LogBook.Cloud;

/// <summary>Has the requests of the sync framework tell of this installation what all others do.</summary>
internal sealed class CVCJsonPayloadInjector : IPayloadInjector
{
    public string InjectAppVersion(string payload) => PayloadInjectors.InjectAppVersion(payload);

    public string InjectNetVersion(string payload, int netVersion) => PayloadInjectors.InjectNetVersion(payload, netVersion);

    public string InjectDeviceId(string payload) => PayloadInjectors.InjectDeviceId(payload);

    public string InjectOs(string payload) => PayloadInjectors.InjectOs(payload);

    public string InjectBasics(string payload) => PayloadInjectors.InjectBasics(payload);

    public string InjectResponseType(string payload, int responseType) => PayloadInjectors.InjectResponseType(payload, responseType);
}
