namespace Corvane.SyncFramework;

/// <summary>What a caller hands through to the steps of a pipeline: objects by the names of their types.</summary>
public sealed class PropData : Dictionary<string, object>
{
    /// <summary>Of two objects with the same type name the last one counts.</summary>
    public PropData(params IEnumerable<object> values)
    {
        foreach (var value in values) this[value.GetType().Name] = value;
    }
}
