namespace Corvane.LogBook.Usage;

/// <summary>Something that happened, as the usage service wants to be told.</summary>
/// <param name="params">Texts and numbers.</param>
internal sealed record FirebaseAnalyticsEvent(string name, OrderedDictionary<string, object> @params);
