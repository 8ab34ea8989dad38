using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.LogBook.Store;

/// <summary>
/// Mends the one damage that a file gets over without loss: that of the indexes by which rows are found. They are built anew from the
/// rows, and stay as they are if the file is not sound then.
/// </summary>
internal static partial class FixupDatabaseFunctions
{
    public const int MAX_FIXUP_ATTEMPTS = 5;

    private const string KeysOfLogs = "SELECT log_id FROM log_data NOT INDEXED UNION ALL SELECT diveId FROM dive_logs NOT INDEXED";
    private const string KeysOfNotes = "SELECT DiveId FROM dive_details NOT INDEXED";

    /// <summary>Each with the keys that it shares with others.</summary>
    private static readonly (Type Table, string? KnownKeys)[] Repairable =
    [
        (typeof(SyncV3MetadataDiveDetail), KeysOfNotes), (typeof(SyncV3MetadataDiveLog), null), (typeof(SyncV3MetadataDelete), null),
        (typeof(dive_details), KeysOfLogs), (typeof(log_data), KeysOfNotes),
    ];

    public static FixupReport Fixups(DatabaseConnection connection)
    {
        var first = connection.IntegrityCheck().Info;
        var (final, messages) = (first, new List<string>());
        if (!IsOnlyInIndexes(connection, first)) return new(first, first, messages);
        using var mending = connection.BeginTransaction();
        while (messages.Count < MAX_FIXUP_ATTEMPTS && final != SQLLiteUtil.Sound && FindDamagedTable(connection, final) is { } name)
        {
            LogManager.Trace($"Fixing {name}: {final}", LogManager.LOGLEVEL.GENERAL);
            messages.Add(FixRowMissingWithAutoIndexTable(connection, name));
            final = connection.IntegrityCheck().Info;
        }

        // A damaged index may lead to pages of others, which go with it when it is dropped.
        if (final == SQLLiteUtil.Sound) mending.Commit();
        return new(first, final, messages);
    }

    /// <summary>Where rows are lost, too, the indexes are all that tells of them.</summary>
    private static bool IsOnlyInIndexes(DatabaseConnection connection, string check)
    {
        using var pages = new DamagedPages(connection.DatabasePath, []);
        return check.Split('\n').All(complaint => complaint.StartsWith("***", StringComparison.Ordinal)
            || (PageNumber().Match(complaint) is { Success: true } page
                ? pages.Read(int.Parse(page.Groups[1].Value, CultureInfo.InvariantCulture)) is { IsTree: true, IsOfTable: false }
                : complaint.Contains(" index ", StringComparison.Ordinal)));
    }

    [GeneratedRegex(@"\bpage (\d+)", RegexOptions.IgnoreCase)]
    private static partial Regex PageNumber();

    /// <summary>The first table that the check names. Where it names only pages, each table is looked at.</summary>
    private static string? FindDamagedTable(DatabaseConnection connection, string check)
        => SQLLiteUtil.GetErrorTypeFromString(check) == IntegrityCheckResult.RowMissingFromAutoIndex
            ? SQLLiteUtil.ExtractTableNamesFromIntegrityCheckInfo(check)[0]
            : Repairable.Select(each => each.Table).FirstOrDefault(table => !connection.IsInOrder(table))?.Name;

    private static string FixRowMissingWithAutoIndexTable(DatabaseConnection connection, string name)
    {
        var (table, knownKeys) = DataServicePatcher.IsOfLaterVersion(connection) ? default : Repairable.FirstOrDefault(each => each.Table.Name == name);
        var (collected, inserted, duplicate) = table is null ? default : connection.FixMissingRowInIndexTableAutoIndex(table, knownKeys);
        return $"Fixed tableName {name} preCount {collected} inserted {inserted} duplicate {duplicate}";
    }
}
