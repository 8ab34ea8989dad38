namespace Corvane.LogBook.Cloud;

/// <summary>
/// Puts what the cloud is told of this installation into a request: JSON with at least one member, before which the new ones
/// are written. A word that occurs anywhere in the request counts as the member.
/// </summary>
internal static class PayloadInjectors
{
    public static string InjectAppVersion(string payload) => Inject(payload, AppVersion(payload));

    public static string InjectOs(string payload) => Inject(payload, Os());

    public static string InjectDeviceId(string payload) => Inject(payload, DeviceId(payload));

    public static string InjectNetVersion(string payload, int netVersion) => Inject(payload, Has(payload, "netversion") ? "" : Member("netversion", $"{netVersion}"));

    public static string InjectResponseType(string payload, int responseType) => Inject(payload, Member("responseType", $"{responseType}"));

    // All at once: a request may have megabytes.
    public static string InjectBasics(string payload) => Inject(payload, DeviceId(payload) + Os() + AppVersion(payload));

    private static string AppVersion(string payload) => Has(payload, "appversion") ? "" : Text("appversion", CVCApp.AppVersion);

    private static string Os() => Text("osversion", CVCApp.OSVersion) + Text("os", CVCApp.Player);

    private static string DeviceId(string payload) => Has(payload, "deviceid") ? "" : Text("deviceid", CVCApp.DeviceUniqueIdentifier);

    private static bool Has(string payload, string word) => payload.Contains(word, StringComparison.Ordinal);

    private static string Text(string name, string value) => Member(name, $"\"{value}\"");

    private static string Member(string name, string value) => $"\r\n  \"{name}\": {value},";

    private static string Inject(string payload, string members) => payload.Insert(1, members);
}
