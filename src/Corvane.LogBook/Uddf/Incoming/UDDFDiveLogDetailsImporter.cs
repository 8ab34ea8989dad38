/*
 * Turns one dive of a UDDF document into the details that the log book keeps. The static entry
 * point makes an instance for the dive, whose constructor settles a single time stamp before Make
 * gathers the values. Most texts pass through Node, which trims them and stamps only those that
 * aren't empty. Tank pressures follow last, because they are filled into nodes that the finished
 * details already hold. Numbers meant for reading use the machine's language, while date, depth
 * and tank pressures use the invariant culture.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// Takes a dive's details from a UDDF document. Their texts count as written when the dive began, so that every later edit is newer.
/// </summary>
internal sealed class UDDFDiveLogDetailsImporter
{
    /// <summary>Degrees Celsius. More than that is Fahrenheit, which older installations write as if it were Celsius.</summary>
    private const float HottestAir = 50;

    /// <summary>
    /// Tank volumes are multiplied by it: 0.012 in the file becomes "12" in the details.
    /// </summary>
    private const float LitresPerCubicMetre = 1000;

    private readonly ReferencedUDDFDiveData _dive;
    /// <summary>
    /// In UTC, and the same for all texts that this instance stamps.
    /// </summary>
    private readonly DateTime _written;

    private UDDFDiveLogDetailsImporter(ReferencedUDDFDiveData dive)
    {
        _dive = dive;
        // A wrong clock must not make the texts newer than all edits to come.
        var (start, now) = (UddfDates.ToClockTime(dive.Start, dive.IsOfOlderInstallation).ToUniversalTime(), RemoteDateTime.UtcNow);
        // Both times are in UTC, so they can be compared. A dive dated a year ahead gets the
        // present time, one from last year keeps its start.
        _written = (start < now ? start : now).RemoveMs();
    }

    /// <summary>
    /// Each dive needs an instance of its own, as the time stamp depends on its start.
    /// </summary>
    public static DiveLogDetails UddfToDiveDetails(string logId, ReferencedUDDFDiveData dive) => new UDDFDiveLogDetailsImporter(dive).Make(logId);

    /// <summary>
    /// A missing site, suit or computer is no failure: what depends on it becomes an empty text.
    /// </summary>
    private DiveLogDetails Make(string logId)
    {
        var (before, after, site) = (_dive.Before, _dive.After, _dive.Site);
        var notes = new KeyedNotes(after.notes);
        var details = new DiveLogDetails(logId)
        {
            // Older installations write 0 for a dive without a number.
            DiveNumber = Node(before.divenumber is "0" ? null : before.divenumber),
            DiveDate = DateTime.SpecifyKind(_dive.ClockTime, DateTimeKind.Utc),
            DateAndTime = Node(_dive.ClockTime.ToString("O", CultureInfo.InvariantCulture)),
            Depth = _dive.GreatestDepth.ToString(CultureInfo.InvariantCulture),
            SerialNumber = _dive.diveComputer?.serialnumber ?? "",
            Location = Node(site?.geography?.location),
            Site = Node(site?.name),
            Buddy = Node(GetBuddies()),
            Notes = Node(notes.Get(UDDFNoteKeys.UDDFSummaryKey)),
            EnvironmentNotes = Node(notes.Get(UDDFNoteKeys.UDDFEnvironmentKey)),
            GasNotes = Node(notes.Get(UDDFNoteKeys.UDDFGasKey)),
            GearNotes = Node(notes.Get(UDDFNoteKeys.UDDFGearKey)),
            IssueNotes = Node(notes.Get(UDDFNoteKeys.UDDFIssuesKey)),
            AveloNotes = Node(notes.Get(UDDFNoteKeys.UDDFAveloKey)),
            Platform = Node(UDDFConversionDicts.UddfPlatformDict, before.platform),
            Environment = Node(UDDFConversionDicts.UddfEnvironmentDict, site?.environment),
            AirTemperature = Node(GetAirTemperature()),
            Visibility = Node(GetVisibility(site?.sitedata) ?? after.visibility),
            Dress = Node(UDDFConversionDicts.UddfDressDict, _dive.Suit?.suittype),
            Apparatus = Node(UDDFConversionDicts.UddfApparatusDict, before.apparatus),
            TankSize = Node(string.Join(", ", _dive.Dive.tankdata.Select(tank => tank.tankvolume * LitresPerCubicMetre).OfType<float>().Select(Text))),
            Weight = Node(GetWeight(before.equipmentused?.leadquantity)),
            ThermalComfort = Node(UDDFConversionDicts.UddfThermalComfortDict, after.thermalcomfort),
            Workload = Node(UDDFConversionDicts.UddfWorkloadDict, after.workload),
            Problems = Node(UDDFConversionDicts.UddfProblemsDict, after.problems),
            Malfunctions = Node(UDDFConversionDicts.UddfMalfunctionsDict, after.equipmentmalfunction),
            Symptoms = Node(GetSymptoms()),
        };
        // A site without an entry point leaves the node as the details created it.
        if (site is not null && UDDFDiveSiteImporter.GetEntryPoint(site) is { } entry)
            details.GnssEntryLocation.Value = MapWaypointSerializer.ConvertMapWaypointToString(entry);
        SetTankPressures(details);
        return details;
    }

    /// <summary>The number as the diver reads it, in the language of this machine.</summary>
    private static string Text(float number) => number.ToString("G7", CultureInfo.CurrentCulture);

    /// <summary>
    /// Gives null only if all three values are missing or 0, and the caller then takes the
    /// visibility noted after the dive. A single missing value counts as 0: 10 and 20 without an
    /// average give "10-20(0)".
    /// </summary>
    private static string? GetVisibility(sitedataType? site)
    {
        var (lowest, highest, average) = (site?.minimumvisibility ?? 0, site?.maximumvisibility ?? 0, site?.averagevisibility ?? 0);
        return (lowest, highest, average) == default ? null : $"{Text(lowest)}-{Text(highest)}({Text(average)})";
    }

    /// <summary>
    /// Null and blank texts become an empty node without this stamp, so that a value the file lacks
    /// doesn't pass for one written at the dive.
    /// </summary>
    private XMLNode Node(string? text)
    {
        var node = new XMLNode(text?.Trim() ?? "");
        if (node.Value!.Length > 0) node.UpdateTimestamp(_written);
        return node;
    }

    /// <summary>
    /// A missing word gives an empty node, but any other must be a key of the table, exactly as it
    /// stands in the file.
    /// </summary>
    private XMLNode Node(IReadOnlyDictionary<string, string> texts, string? word) => Node(word is null ? "" : texts[word]);

    /// <summary>
    /// Names are joined by a comma without a blank. Trimming removes the blank left by a missing
    /// first or last name, and a buddy with neither is left out, so no empty entry appears between
    /// commas.
    /// </summary>
    private string GetBuddies() => string.Join(
        ',',
        from buddy in UDDFImportLinkMatcher.MatchLinkToReferenceData(_dive.Before.link, _dive.Document.diver?.buddy)
        let name = $"{buddy.personal?.firstname} {buddy.personal?.lastname}".Trim()
        where name.Length > 0
        select name);

    /// <summary>In the diver's unit, as they would write it.</summary>
    private string? GetAirTemperature()
    {
        if (UddfTemperatures.ToCelsius(_dive.Before.airtemperature) is not { } celsius) return null;
        // Must come before the conversion to the diver's unit, which expects Celsius. From an
        // older installation 68 is taken as Fahrenheit and becomes 20, while 40 stays as it is;
        // files of other programs are never changed here.
        if (_dive.IsOfOlderInstallation && celsius > HottestAir) celsius = UnitConverter.FahrenheitToCelsius(celsius);
        return Text(MathF.Round(UnitConverter.ConvertTemperature(celsius, SettingDefinitions.TemperatureUnits.Celcius, Settings.TemperatureUnit), 1));
    }

    /// <summary>In the diver's unit, to the gram.</summary>
    private static string? GetWeight(float? kilograms)
        => kilograms is null ? null : Text(MathF.Round(Settings.WeightUnit == 0 ? kilograms.Value : UnitConverter.KgToPounds(kilograms.Value), 3));

    /// <summary>A dive's details only say whether there were symptoms, not which.</summary>
    private string GetSymptoms() => string.Concat(_dive.After.anysymptoms?.notes.OfType<string>() ?? []).Trim() switch
    {
        "" => "",
        "No" => "No",
        _ => "Yes",
    };

    /// <summary>
    /// Fills the nodes in place, so it returns nothing. The tank's position in the file decides
    /// which pair of nodes it gets, and tanks after the fourth are dropped.
    /// </summary>
    private void SetTankPressures(DiveLogDetails details)
    {
        foreach (var (index, tank) in _dive.TankPressures.Take(4).Index())
        {
            var (start, end) = details.TankPressures(index);
            SetPressure(start, tank.Start);
            SetPressure(end, tank.End);
        }

        void SetPressure(XMLNode node, string psi)
        {
            // The text is empty when the file has no pressure or one that isn't above 0. The node
            // then stays untouched, with neither value nor stamp.
            if (psi.Length == 0) return;
            node.Value = psi;
            node.UpdateTimestamp(_written);
        }
    }
}
