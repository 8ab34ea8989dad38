namespace Corvane.LogBook.Usage;

/// <summary>What is posted to the usage service.</summary>
/// <param name="client_id">The id of this installation.</param>
internal sealed record FirebaseAnalyticsPayload(string client_id, IReadOnlyList<FirebaseAnalyticsEvent> events);
