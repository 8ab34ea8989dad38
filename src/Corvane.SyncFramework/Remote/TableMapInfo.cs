namespace Corvane.SyncFramework;

/// <summary>Where records of a type are kept in the cloud.</summary>
/// <param name="PrimaryKey">The field that says whose record it is.</param>
/// <param name="SortKey">The field with the record's id.</param>
public sealed record TableMapInfo(Type Type, string TableName, string PrimaryKey, string SortKey)
{
    public static TableMapInfo From<T>(string tableName, string primaryKey) => new(typeof(T), tableName, primaryKey, SyncId.GetSyncIdName(typeof(T)));
}
