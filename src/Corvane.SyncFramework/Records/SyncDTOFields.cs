namespace Corvane.SyncFramework;

/// <summary>The fields with which every synced record tells its age.</summary>
public static class SyncDTOFields
{
    public const string MODIFIED_AT = "modified_at";

    /// <summary>When the record was deleted; -1 says that it is not.</summary>
    public const string DELETED_AT = "_deleted_at";
}
