using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSync;

/// <summary>An account's status record in the cloud: which installation has synced last, and what it knows.</summary>
internal sealed record UserStatusModel
{
    /// <summary>The account's identity in the cloud. An answer may come when another account is open: this tells whose it is.</summary>
    public string? id { get; init; }

    /// <summary>Id of the installation and account that wrote last.</summary>
    public string? DeviceId { get; init; }

    /// <summary>The latest change known to the installation that wrote last, UTC.</summary>
    public DateTime? LastModifiedDateTime { get; init; }

    /// <summary>How many synced dives the installation that wrote last has.</summary>
    public int? StoredOnlineDiveLogs { get; init; }

    /// <summary>The developer tools that the account may use. The application never changes them.</summary>
    public string? UserDevOptions { get; init; }

    public string? DisplayName { get; init; }

    /// <summary>Neither sent nor asked for.</summary>
    public string? Icon { get; init; }

    public static string GraphQLQuery(string id)
        => $"query status{{ getUserSyncStatus(id :{Text(id)} ){{ id, DeviceId, LastModifiedDateTime, StoredOnlineDiveLogs, UserDevOptions, DisplayName }} }}";

    /// <summary>Fields without a value stay as they are in the cloud.</summary>
    public string ToGraphQLMutation()
    {
        var input = $"{{id:{Text(id ?? "")}{Field(nameof(DeviceId), DeviceId)}"
            + (LastModifiedDateTime is { } time ? $", LastModifiedDateTime:\"{DateTimeUtility.HandleDateTimeKindForUtcFromExternalSource(time):O}\"" : "")
            + (StoredOnlineDiveLogs is { } count ? string.Create(CultureInfo.InvariantCulture, $", StoredOnlineDiveLogs:{count}") : "")
            + $"{Field(nameof(UserDevOptions), UserDevOptions)}{Field(nameof(DisplayName), DisplayName)}}}";
        return $"mutation updateStatus{{ updateUserSyncStatus(input: {input}) {{ id,DeviceId,LastModifiedDateTime,DisplayName,StoredOnlineDiveLogs }} }}";
    }

    private static string Field(string name, string? value) => string.IsNullOrEmpty(value) ? "" : $", {name}:{Text(value)}";

    /// <summary>Quotes a text as JSON does, which GraphQL understands.</summary>
    private static string Text(string value) => JsonConvert.ToString(value);
}
