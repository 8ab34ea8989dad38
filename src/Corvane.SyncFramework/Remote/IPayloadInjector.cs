namespace Corvane.SyncFramework;

/// <summary>Adds to a request, which is JSON, what the cloud wants to know of the application. Each answers the whole request.</summary>
public interface IPayloadInjector
{
    string InjectAppVersion(string payload);

    string InjectNetVersion(string payload, int netVersion);

    string InjectDeviceId(string payload);

    string InjectOs(string payload);

    /// <summary>What belongs into every request.</summary>
    string InjectBasics(string payload);

    string InjectResponseType(string payload, int responseType);
}
