namespace Corvane.LogBook.Usage;

/// <summary>An event in the form that the usage service expects.</summary>
/// <param name="params">Texts and numbers.</param>
internal sealed record FirebaseAnalyticsEvent(string name, OrderedDictionary<string, object> @params);
