namespace Corvane.SyncFramework;

/// <summary>The records with which an operation of a pipeline has to do.</summary>
public interface IItems
{
    Type SubjectType { get; }

    IReadOnlyList<object> Items { get; }

    /// <summary>None stands for all records of the type.</summary>
    IReadOnlyList<string>? Ids { get; }
}
