namespace Corvane.Foundation.Hashing;

/// <summary>A hash code built up item by item.</summary>
public readonly record struct HashCode(int value)
{
    public static implicit operator int(HashCode code) => code.value;

    public static HashCode Of<T>(T item) => new(GetHashCode(item));

    public static int GetHashCode<T>(T item) => item?.GetHashCode() ?? 0;

    public static int CombineHashCodes(int h1, int h2) => unchecked(h1 * 33) ^ h2;

    public HashCode And<T>(T item) => new(CombineHashCodes(value, GetHashCode(item)));

    /// <summary>Combines the items among themselves first, so that a list counts like one item.</summary>
    public HashCode AndEach<T>(IEnumerable<T>? items)
        => items is null ? this : new(CombineHashCodes(value, items.Select(GetHashCode).DefaultIfEmpty().Aggregate(CombineHashCodes)));
}
