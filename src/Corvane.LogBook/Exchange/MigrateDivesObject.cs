namespace Corvane.LogBook.Exchange;

/// <summary>What the migration service is told: whose dives it shall take over, and which.</summary>
/// <param name="Email">The address with which the account signs in.</param>
/// <param name="CloudId">The account's identity in the cloud.</param>
internal sealed record MigrateDivesObject(string Email, string CloudId, IReadOnlyList<string> DiveIds);
