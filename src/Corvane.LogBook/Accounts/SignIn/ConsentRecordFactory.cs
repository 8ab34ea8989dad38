namespace Corvane.LogBook.Accounts;

/// <summary>Makes the records of what the diver has agreed to. Nothing is stored here.</summary>
public static class ConsentRecordFactory
{
    public const string AnalyticsDescription = "Allow collection of data about how Corvane is used, with the account and a lasting device id, to improve it";
    public const string AveloDescription = "Allow sharing of username, account identifier, dive computer type, as well as information about Avelo-enabled dives.";
    public const string MethodOptions = "Options Toggle/Switch in the account options";
    public const string MethodLogin = "Toggle Switch in Login Panel";

    /// <summary>Version of the wording.</summary>
    private const string Version = "1";

    public enum ConsentStyle
    {
        NotSet = 0,
        Granted = 1,
        Revoked = 2,
    }

    /// <summary>The record for a switch that the diver has turned on or off.</summary>
    public static ConsentRecord FromSwitch(bool isOn, string description, string method)
        => CreateConsentRecord(isOn ? ConsentStyle.Granted : ConsentStyle.Revoked, description, method);

    public static ConsentRecord CreateConsentRecord(ConsentStyle style, string description, string method) => new()
    {
        Status = style switch
        {
            ConsentStyle.Granted => ConsentStatus.Granted,
            ConsentStyle.Revoked => ConsentStatus.Revoked,
            _ => ConsentStatus.NotSet,
        },
        Timestamp = MachinePorts.Clock.GetUtcNow().UtcDateTime.ToUnixTimeStamp(),
        Version = Version,
        Description = description,
        Method = method,
    };
}
