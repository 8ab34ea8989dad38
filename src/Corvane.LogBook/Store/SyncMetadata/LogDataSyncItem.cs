namespace Corvane.LogBook.Store;

/// <summary>A raw log as sync compares it, without its bytes. Two of one dive are equal. Times are Unix seconds.</summary>
public sealed record LogDataSyncItem
{
    public string log_id { get; set; } = "";
    public string? format { get; set; }
    public uint created_unixtime { get; set; }
    public uint modified_unixtime { get; set; }

    public bool Equals(LogDataSyncItem? other) => other?.log_id == log_id;

    public override int GetHashCode() => log_id.GetHashCode(StringComparison.Ordinal);
}
