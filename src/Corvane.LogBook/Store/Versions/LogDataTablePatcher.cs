namespace Corvane.LogBook.Store;

internal static class LogDataTablePatcher
{
    /// <summary>Makes the table of raw logs in a file that lacks it.</summary>
    public static void PatchTable(DatabaseConnection connection)
    {
        if (!connection.DoesTableExist<log_data>()) CreateTable(connection);
    }

    public static void CreateTable(DatabaseConnection connection) => connection.RunInTransaction(() =>
    {
        connection.CreateTable<log_data>();
        connection.Execute("CREATE INDEX index_for_log_data_log_id ON log_data(log_id)");
    });
}
