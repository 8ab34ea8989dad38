
namespace Corvane.LogBook.Store;

/// <summary>The raw logs of one database file.</summary>
public sealed class LogDataTablePersistence(DatabaseConnection connection)
{
    /// <summary>Few enough to keep only a small part of a log book in memory.</summary>
    private const int LogsReadAtOnce = 50;

    public string[] GetAllLogIds()
    {
        // Files of the first versions have none.
        if (!connection.DoesTableExist<log_data>()) return [];
        return [.. connection.QueryValues<string>("SELECT log_id FROM log_data").OfType<string>()];
    }

    /// <summary>Leaves out ids for which there is no log.</summary>
    public log_data[] GetLogData(IReadOnlyCollection<string> logIds) => [.. connection.FindAll<log_data>(logIds)];

    public log_data? GetLogData(string logId) => connection.Find<log_data>(logId);

    /// <summary>All logs, or the ones asked for, read a few at a time while the caller works.</summary>
    public IEnumerable<log_data> GetLogDataEnumerable(IReadOnlyCollection<string>? logIds = null)
        => (logIds ?? GetAllLogIds()).Distinct().Chunk(LogsReadAtOnce).SelectMany(GetLogData);

    /// <summary>The logs as sync compares them, without their bytes; without ids all of them.</summary>
    public List<LogDataSyncItem> GetLogDataSyncInfo(IReadOnlyCollection<string>? logIds = null)
    {
        const string select = "SELECT log_id, format, created_unixtime, modified_unixtime FROM log_data";
        return logIds is not { Count: > 0 }
            ? connection.Query<LogDataSyncItem>(select)
            : [.. SQLLiteUtil.GetINConditionBatches(logIds).SelectMany(ids => connection.Query<LogDataSyncItem>($"{select} WHERE log_id IN ({ids.Placeholders})", ids.Values))];
    }

    /// <summary>Writes all of the logs or none, each in place of one with the same key.</summary>
    public void WriteLogData(params IReadOnlyCollection<log_data> logs) => connection.InsertOrReplaceAll(logs);

    /// <summary>Answers the ids of the logs that were there.</summary>
    public string[] DeleteLogs(IReadOnlyCollection<string> logIds)
    {
        var found = new List<string>();
        connection.RunInTransaction(() =>
        {
            found = connection.FindKeys<log_data>(logIds);
            connection.DeleteAll<log_data>(found);
        });
        return [.. found];
    }

    public bool DeleteLog(string logId) => DeleteLogs([logId]).Length > 0;
}
