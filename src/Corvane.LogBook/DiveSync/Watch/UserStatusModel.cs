using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSync;

/// <summary>An account's status record in the cloud: which installation has synced last, and what it knows.</summary>
internal sealed record UserStatusModel
{
    /// <summary>The account's identity in the cloud. An answer may come when another account is open: this tells whose it is.</summary>
    public string? id { get; init; }

    /// <summary>Of the installation and account that wrote last.</summary>
    public string? DeviceId { get; init; }

    /// <summary>The latest change that it knows, UTC.</summary>
    public DateTime? LastModifiedDateTime { get; init; }

    /// <summary>How many dives that are synced it has.</summary>
    public int? StoredOnlineDiveLogs { get; init; }

    /// <summary>Is only read here.</summary>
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

    /// <summary>A text of JSON is one of GraphQL, too.</summary>
    private static string Text(string value) => JsonConvert.ToString(value);
}
