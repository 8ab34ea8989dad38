namespace Corvane.Foundation;

/// <summary>
/// A list of choices that stand for numbers: seconds, where -1 is never, or codes. A position outside the list
/// means its first or last choice.
/// </summary>
public sealed class TimeSelectionMapping(params (int Number, string Term)[] choices)
{
    public IReadOnlyList<string> DisplayList() => [.. choices.Select(choice => choice.Term)];

    public string SelectedName(int index) => At(index).Term;

    public float TimeSecondsFromIndex(int index) => At(index).Number;

    public int TimeMsFromIndex(int index) => At(index).Number * 1000;

    /// <summary>The position of the choice that stands for <paramref name="number"/>; the first when there is none.</summary>
    public int IndexOf(int number) => Math.Max(0, Array.FindIndex(choices, choice => choice.Number == number));

    private (int Number, string Term) At(int index) => choices[Math.Clamp(index, 0, choices.Length - 1)];
}
