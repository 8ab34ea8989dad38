namespace Corvane.LogBook.Store;

/// <summary>Mends the one damage that a file gets over without loss: rows that the index of their table's key has lost.</summary>
internal static class FixupDatabaseFunctions
{
    public const int MAX_FIXUP_ATTEMPTS = 5;

    private static readonly Type[] Repairable =
        [typeof(SyncV3MetadataDiveDetail), typeof(SyncV3MetadataDiveLog), typeof(SyncV3MetadataDelete), typeof(dive_details), typeof(log_data)];

    public static FixupReport Fixups(DatabaseConnection connection)
    {
        var first = connection.IntegrityCheck().Info;
        var (final, messages) = (first, new List<string>());
        while (messages.Count < MAX_FIXUP_ATTEMPTS && SQLLiteUtil.GetErrorTypeFromString(final) is var kind and not IntegrityCheckResult.Ok)
        {
            LogManager.Trace($"Fixing {kind} {final}", LogManager.LOGLEVEL.GENERAL);
            messages.Add(kind == IntegrityCheckResult.RowMissingFromAutoIndex
                ? FixRowMissingWithAutoIndexTable(connection, final)
                : $"Not implemented {kind} {final}");
            final = connection.IntegrityCheck().Info;
        }

        return new(first, final, messages);
    }

    /// <summary>Repairs the first table that the check names; the next attempt repairs the next one.</summary>
    private static string FixRowMissingWithAutoIndexTable(DatabaseConnection connection, string checkResultText)
    {
        var name = SQLLiteUtil.ExtractTableNamesFromIntegrityCheckInfo(checkResultText) is [var first, ..] ? first : null;
        var table = DataServicePatcher.IsOfLaterVersion(connection) ? null : Repairable.FirstOrDefault(table => table.Name == name);
        var (collected, inserted, duplicate) = table is null ? default : connection.FixMissingRowInIndexTableAutoIndex(table);
        return $"Fixed tableName {name} preCount {collected} inserted {inserted} duplicate {duplicate}";
    }
}
