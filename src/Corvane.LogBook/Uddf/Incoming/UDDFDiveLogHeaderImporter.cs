/*
 * Turns one dive of a UDDF document into the header of its dive log. BuildHeader first sets what
 * the dive tells directly, then hands the same header to SetComputer, SetDecoModel and
 * UDDFGasMixImport, which fill in the rest. SetComputer also writes the database version into the
 * log, which is why BuildHeader takes the log as well as the dive. Dive and serial numbers that
 * can't be read become 0 instead of stopping the import.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The dive computer's state and settings, as far as a UDDF document tells them.</summary>
internal static class UDDFDiveLogHeaderImporter
{
    private const int FreshWater = 1000;
    private const int SaltWater = 1020;

    /// <summary>Minutes. The dive computers count no further.</summary>
    private const int LongestSurfaceTime = ushort.MaxValue;

    // What dives of this application have when their notes don't say it.
    private const int LogVersionWhenMissing = 13;
    private const int UnknownValue = -1;

    /// <param name="log">The dive of the header. Its database version is set, too.</param>
    public static DiveLogHeader BuildHeader(DiveLog log, ReferencedUDDFDiveData dive)
    {
        // SpecifyKind only labels the clock time as UTC and shifts nothing, so 10:00 on the dive's
        // clock is stored as the Unix seconds of 10:00 UTC. The surface time goes from seconds to
        // whole minutes, cut off: 5459 gives 90. One tank with a begin pressure above 0 is enough
        // for MODE_AI_ENABLED.
        var header = new DiveLogHeader
        {
            DiveNumber = ReadInteger(dive.Before.divenumber),
            DiveAutoIncValue = ReadInteger(dive.Before.internaldivenumber),
            Mode = dive.Mode,
            DisplayMode = UDDFDiveModeImporter.GetDisplayMode(dive),
            OCRecSubMode = UDDFDiveModeImporter.GetOCRecSubMode(dive),
            AI_Mode = dive.Dive.tankdata.Any(tank => tank.tankpressurebegin > 0) ? DiveLogHeader.MODE_AI_ENABLED : DiveLogHeader.MODE_AI_OFF,
            CnsPercent = dive.StartCNS,
            SurfacePressure = (int)MathF.Round(dive.SurfacePressure),
            Salinity = GetSalinity(dive),
            TempUnitSystem = DiveLogHeader.TEMP_UNITS_CELSIUS,
            Timestamp = DateTime.SpecifyKind(dive.ClockTime, DateTimeKind.Utc).ToUnixTimeStamp(),
            SurfaceTime = GetSurfaceTime(dive.Before.surfaceintervalbeforedive),
            SampleRateMs = dive.SampleRateMs,
            TotalOnTimeInSeconds = (int)(dive.After.desaturationtime ?? 0),
            TimeZoneOffsetInMinutes = (int)(dive.Site?.geography?.timezone ?? 0) * 60,
            LastStopDepth = (int)dive.LastStopDepth * 100,
        };
        SetComputer(log, header, dive);
        SetDecoModel(header, dive);
        // Only the first rebreather counts, and its sensors go to the three fields by their
        // position in the list.
        if (dive.Rebreathers is [{ o2sensor: var sensors }, ..])
            (header.O2Sensor1Status, header.O2Sensor2Status, header.O2Sensor3Status) = (IsFitted(sensors, 0), IsFitted(sensors, 1), IsFitted(sensors, 2));
        UDDFGasMixImport.PopulateGassesFromGasMixes(header, dive);
        return header;
    }

    /// <summary>Density of the water in kg/m³: as the dive computer had it, else by the kind of water; 0 when nothing tells.</summary>
    public static int GetSalinity(ReferencedUDDFDiveData dive)
    {
        var profile = UDDFImportLinkMatcher.MatchLinkToReferencedData(dive.Before.link, dive.Document.tablegeneration?.calculateprofile);
        // The cast drops the fraction before the test: a density of 1019.7 gives 1019, while 0.5
        // or a missing profile gives 0 and leaves the choice to the site's environment.
        if ((int)(profile?.density ?? 0) is > 0 and var density) return density;
        return dive.Site?.environment switch
        {
            "lake-quarry" or "river-spring" or "pool" => FreshWater,
            "ocean-sea" => SaltWater,
            _ => 0,
        };
    }

    private static void SetComputer(DiveLog log, DiveLogHeader header, ReferencedUDDFDiveData dive)
    {
        if (dive.diveComputer is not { } computer) return;
        var notes = DeviceNotes.Of(computer);
        // When this application exports a dive from another program, it writes the serial number as it came.
        var isForeign = notes.Exist && notes.Read(UDDFNoteKeys.UDDFFinalLogProductNumber) is null;
        header.ComputerSerialString = computer.serialnumber ?? "";
        // The same text is another number in each base: "1234" is 1234 as decimal and 4660 as
        // hexadecimal. Hexadecimal comes first only for an older installation's file whose notes
        // are absent or hold a product number.
        header.ComputerSerialNumber = GetSerialNumber(header.ComputerSerialString, isHexadecimal: dive.IsOfOlderInstallation && !isForeign);
        // Without notes the fields below stay as they were created, so the defaults after ?? apply
        // only when notes exist but lack a key.
        if (!notes.Exist) return;
        log.DbVersion = (uint)(notes.Read(UDDFNoteKeys.UDDFDatabaseVersionKey) ?? 0);
        // In an unchecked cast the -1 for unknown becomes 4294967295.
        header.FirmwareVersion = (uint)(notes.Read(UDDFNoteKeys.UDDFFirmwareVersionKey) ?? UnknownValue);
        header.LogVersion = notes.Read(UDDFNoteKeys.UDDFLogVersionKey) ?? LogVersionWhenMissing;
        header.BatteryType = notes.Read(UDDFNoteKeys.UDDFBatteryTypeKey) ?? 0;
        header.InternalBatteryVoltage = (notes.Read(UDDFNoteKeys.UDDFBatteryVoltageKey) ?? 0) / 100f;
        header.Oem = notes.Read(UDDFNoteKeys.UDDFOemKey) ?? UnknownValue;
        header.Language = notes.Read(UDDFNoteKeys.UDDFLanguageKey) ?? UnknownValue;
    }

    /// <summary>Other programs write decimal digits, this application always hexadecimal ones.</summary>
    private static long GetSerialNumber(string text, bool isHexadecimal)
    {
        if (!isHexadecimal && long.TryParse(text, CultureInfo.InvariantCulture, out var number)) return number;
        // Digits with letters get here too: "1A2B" fails as decimal and gives 6699. Text that fits
        // neither base, or is too large for a long, gives 0.
        return long.TryParse(text, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out number) ? number : 0;
    }

    private static void SetDecoModel(DiveLogHeader header, ReferencedUDDFDiveData dive)
    {
        (header.DecoModel, var factors) = UDDFDecoModelImportData.GetDecoModel(dive);
        (header.GradientFactorLow, header.GradientFactorHigh) = (ToPercent(factors?.gradientfactorlow), ToPercent(factors?.gradientfactorhigh));

        // A factor up to HighestFraction is a fraction and gets converted; a larger one is taken
        // as a percentage already and loses its decimals. A missing factor fails the pattern and
        // gives 0.
        static int ToPercent(float? factor) => factor is <= ReferencedUDDFDiveData.HighestFraction and var fraction ? fraction.ToIntPercent() : (int)(factor ?? 0);
    }

    /// <summary>Minutes.</summary>
    private static int GetSurfaceTime(surfaceintervalType? interval) => interval switch
    {
        { infinity: not null } => LongestSurfaceTime,
        { passedtime: { } text } when UddfNumbers.ReadSingle(text) is { } seconds => (int)Math.Clamp(seconds / 60, 0, LongestSurfaceTime),
        _ => 0,
    };

    private static bool IsFitted(IReadOnlyList<equipmentPieceType> sensors, int index) => index < sensors.Count && sensors[index].model is not null;

    private static int ReadInteger(string? text) => int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0;
}
