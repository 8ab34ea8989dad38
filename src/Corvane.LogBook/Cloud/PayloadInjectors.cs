namespace Corvane.LogBook.Cloud;

/// <summary>
/// Puts what the cloud is told of this installation into a request: JSON with at least one member, before which the new ones
/// are written. A word that occurs anywhere in the request counts as the member.
/// </summary>
internal static class PayloadInjectors
{
    public static string InjectAppVersion(string payload) => payload.Contains("appversion", StringComparison.Ordinal) ? payload : InjectText(payload, "appversion", CVCApp.AppVersion);

    public static string InjectOs(string payload) => InjectText(InjectText(payload, "os", CVCApp.Player), "osversion", CVCApp.OSVersion);

    public static string InjectDeviceId(string payload) => payload.Contains("deviceid", StringComparison.Ordinal) ? payload : InjectText(payload, "deviceid", CVCApp.DeviceUniqueIdentifier);

    public static string InjectNetVersion(string payload, int netVersion) => payload.Contains("netversion", StringComparison.Ordinal) ? payload : Inject(payload, "netversion", $"{netVersion}");

    public static string InjectResponseType(string payload, int responseType) => Inject(payload, "responseType", $"{responseType}");

    public static string InjectBasics(string payload) => InjectDeviceId(InjectOs(InjectAppVersion(payload)));

    private static string InjectText(string payload, string name, string value) => Inject(payload, name, $"\"{value}\"");

    private static string Inject(string payload, string name, string value) => payload.Insert(1, $"\r\n  \"{name}\": {value},");
}
