namespace Corvane.LogBook.Store;

/// <summary>Which copy of a dive is worth more: the one nearer to what the dive computer wrote.</summary>
internal static class FormatWeight
{
    public enum WeightResult
    {
        Equals = 0,
        Left = 1,
        Right = 2,
    }

    /// <summary>The lower, the better.</summary>
    public static int GetWeight(string? format) => format switch
    {
        "cv-qnf" => 0,
        "cv-brennic" => 1,
        "cv-clouddb" => 2,
        "uddf" => 3,
        _ => int.MaxValue,
    };

    public static WeightResult Compare(string? formatLeft, string? formatRight) => GetWeight(formatLeft).CompareTo(GetWeight(formatRight)) switch
    {
        0 => WeightResult.Equals,
        < 0 => WeightResult.Left,
        _ => WeightResult.Right,
    };
}
