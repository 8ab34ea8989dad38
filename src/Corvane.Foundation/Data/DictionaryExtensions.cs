namespace Corvane.Foundation;

public static class DictionaryExtensions
{
    public static TValue TryGetValueOrDefault<TKey, TValue>(this IReadOnlyDictionary<TKey, TValue> dictionary, TKey key, TValue defaultValue)
        => dictionary.GetValueOrDefault(key, defaultValue);
}
