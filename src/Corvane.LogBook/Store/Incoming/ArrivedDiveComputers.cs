using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Store;

/// <summary>
/// Dive computers that come with another log book, which may be a friend's. What is known here stays, but for settings that are
/// newer there. No file makes this machine connect to a dive computer, or download from it, unless the diver has allowed it.
/// </summary>
internal static class ArrivedDiveComputers
{
    /// <summary>Settings of a dive computer that let something happen unasked.</summary>
    private static readonly string[] Switches = ["AutoConnect", "AutoDownload", "BackgroundDownloadEnabled"];

    /// <summary>Within <see cref="SQLLiteUtil.AttachImportDatabase"/>.</summary>
    public static void TakeIn(DatabaseConnection logBook, DatabaseConnection other)
    {
        var known = GetSerialNumbers(logBook).ToHashSet();
        var (mine, theirs) = (GetSettings(logBook), GetSettings(other));
        foreach (var table in DiveLogExternalDatabaseUtil.DiveComputerTables) logBook.CopyImportTable(table, nameof(StoredDiveComputer.SerialNumber), orIgnore: true);
        logBook.InsertOrUpdateAll(
        [
            .. from row in theirs.Values
               where mine.TryGetValue(row.SerialNumber, out var own) && row.UpdateTime > own.UpdateTime
               select SwitchOff(row, [.. Switches.Where(name => IsOff(mine[row.SerialNumber], name))]),
            // Without settings, or with older ones, everything is on.
            .. from serialNumber in GetSerialNumbers(other).Union(theirs.Keys)
               where !known.Contains(serialNumber) && !mine.ContainsKey(serialNumber)
               let row = theirs.GetValueOrDefault(serialNumber) ?? new() { SerialNumber = serialNumber }
               select SwitchOff(row, Switches),
        ]);
    }

    private static List<long> GetSerialNumbers(DatabaseConnection file) => file.QueryValues<long>("SELECT SerialNumber FROM StoredDiveComputer");

    private static Dictionary<long, CustomDiveComputer> GetSettings(DatabaseConnection file)
        => file.Query<CustomDiveComputer>("SELECT * FROM CustomDiveComputer").ToDictionary(row => row.SerialNumber);

    private static CustomDiveComputer SwitchOff(CustomDiveComputer row, string[] switches)
    {
        if (switches.Length == 0) return row;
        var settings = Read(row);
        foreach (var name in switches) settings[name] = 0;
        return new() { SerialNumber = row.SerialNumber, Version = CustomDiveComputer.PresentVersion, UpdateTime = row.UpdateTime, JsonData = settings.ToJson() };
    }

    private static bool IsOff(CustomDiveComputer row, string name) => Read(row)[name] is JValue { Value: 0L };

    /// <summary>Nothing where the settings cannot be read.</summary>
    private static JObject Read(CustomDiveComputer row)
    {
        try
        {
            return row.JsonData?.FromJson<JObject>() ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }
}
