namespace Corvane.LogBook.Usage;

/// <summary>What is posted to the usage service.</summary>
/// <param name="client_id">The installation's.</param>
internal sealed record FirebaseAnalyticsPayload(string client_id, IReadOnlyList<FirebaseAnalyticsEvent> events);
