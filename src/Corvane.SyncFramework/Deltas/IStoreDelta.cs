namespace Corvane.SyncFramework;

/// <summary>A delta that waits for the next sync. There is one for each record that has changed.</summary>
public interface IStoreDelta : IDeltaCommon
{
    /// <summary>"TABLE-RECORD".</summary>
    string Id { get; set; }

    /// <summary>The name under which records of this type are synced.</summary>
    string TableName { get; set; }

    /// <summary>The name of the field with the record's id.</summary>
    string TableIdKey { get; set; }

    /// <summary>Unix seconds of the latest change.</summary>
    long ModifiedAt { get; set; }
}
