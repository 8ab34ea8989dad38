namespace Corvane.TestKit;

/// <summary>The trial cannot go on, which is a loss by itself.</summary>
internal sealed class TrialFailure(string message) : Exception(message);
