/*
 * Describes the diver's side of the document: an owner with empty names, their dive computer and
 * tanks, and the buddy if there is one. The equipment carries the ids that the waypoints use for
 * tank pressures and battery readings, so the tank ids must come from a finished
 * UDDFDiveSamplesExporter. The buddy's text goes whole into the first name and is not split.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The diver with their dive computer and tanks, and whom they dived with.</summary>
internal static class UDDFDiverDetailsExporter
{
    /// <param name="buddy">The buddy's id; none without a buddy.</param>
    /// <param name="tanks">The ids of the tanks whose pressure was recorded.</param>
    public static diver ExportDiverDetailsFromSingleDive(DiveLog dive, UddfIds ids, string? buddy, IEnumerable<string> tanks) => new()
    {
        owner = new()
        {
            id = ids.Owner,
            personal = new() { firstname = "", lastname = "" },
            equipment = new()
            {
                divecomputer = [GetDiveComputer(dive, ids)],
                tank = [.. tanks.Select(tank => new equipmentPieceType { id = tank, name = tank })],
            },
        },
        buddy = buddy is null ? [] : [new() { id = buddy, personal = new() { firstname = dive.DiveLogDetails.Buddy.Value, lastname = "" } }],
    };

    /// <summary>
    /// Values without an element of their own go into the notes, one key each. An unknown product
    /// gets no manufacturer. The battery voltage is written in hundredths and rounded before the
    /// cast, which would otherwise cut a product just below a whole number: 3.7 gives "IBat:370:".
    /// </summary>
    private static equipmentPieceType GetDiveComputer(DiveLog dive, UddfIds ids)
    {
        var product = DiveLogProductUtil.FriendlyProductName(dive.FinalLog);
        var header = dive.DiveLogHeader;
        return new()
        {
            id = ids.Computer,
            name = product,
            manufacturer = dive.FinalLog.Product == FinalLog.UNKNOWN_PRODUCT ? null : UDDFExportFileHeader.GetUDDFManufacturer(ids),
            model = product,
            serialnumber = DiveLogSerialNumberUtil.FindSerialString(dive),
            notes =
            [
                Note(UDDFNoteKeys.UDDFFirmwareVersionKey, header.FirmwareVersion),
                Note(UDDFNoteKeys.UDDFLogVersionKey, DiveLogMetaDataResolver.GetLogVersion(dive)),
                Note(UDDFNoteKeys.UDDFBatteryTypeKey, header.BatteryType),
                Note(UDDFNoteKeys.UDDFBatteryVoltageKey, (long)MathF.Round(header.InternalBatteryVoltage * 100)),
                Note(UDDFNoteKeys.UDDFDatabaseVersionKey, dive.DbVersion),
                Note(UDDFNoteKeys.UDDFOemKey, header.Oem),
                Note(UDDFNoteKeys.UDDFLanguageKey, header.Language),
                Note(UDDFNoteKeys.UDDFFinalLogProductNumber, dive.FinalLog.Product),
            ],
        };
    }

    /// <summary>
    /// The closing colon marks where the value ends, and the invariant culture keeps the digits and
    /// sign the same on every system.
    /// </summary>
    private static string Note(string key, long value) => string.Create(CultureInfo.InvariantCulture, $"{key}{value}:");
}
