namespace Corvane.TestKit;

/// <summary>What an account's installations tell one another, as the cloud keeps it: who has written last, and when.</summary>
internal sealed record StatusRecord(
    string id,
    string? DeviceId = null,
    string? LastModifiedDateTime = null,
    int? StoredOnlineDiveLogs = null,
    string? UserDevOptions = null,
    string? DisplayName = null,
    string? Icon = null);
