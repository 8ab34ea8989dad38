namespace Corvane.SyncFramework;

/// <summary>The tables in the cloud by the names of their record types.</summary>
public sealed class TableOnlineNameMap(params IEnumerable<TableMapInfo> tables)
    : Dictionary<string, TableMapInfo>(tables.Select(table => KeyValuePair.Create(table.Type.Name, table)));
