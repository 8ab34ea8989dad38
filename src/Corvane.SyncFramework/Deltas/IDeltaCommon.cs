namespace Corvane.SyncFramework;

/// <summary>What has changed in a record.</summary>
public interface IDeltaCommon
{
    /// <summary>The id of the record.</summary>
    string NId { get; set; }

    /// <summary>When each field was changed.</summary>
    TimestampsDelta UnixTimeStamps { get; set; }

    /// <summary>The new value of each field.</summary>
    OrderedDictionary<string, object?> Updates { get; set; }
}
