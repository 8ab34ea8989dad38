namespace Corvane.TestKit;

/// <summary>What came of one run of the simulation.</summary>
/// <param name="Losses">Empty when all is well.</param>
/// <param name="Requests">In the order in which the cloud let them in.</param>
public sealed record TrialReport(int Seed, IReadOnlyList<string> Losses, IReadOnlyList<string> Steps, IReadOnlyList<string> Requests)
{
    public override string ToString() => $"Seed {Seed}\n  {string.Join("\n  ", Steps)}\n{(Losses.Count == 0 ? "Nothing is lost." : $"Lost:\n  {string.Join("\n  ", Losses)}")}";
}
