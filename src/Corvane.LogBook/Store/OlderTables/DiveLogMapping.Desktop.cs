/*
 * Turns the older desktop application's rows into the dive model: dive_info into details,
 * dive_logs into a dive, dive_log_records into a sample. Dives and samples first go through the
 * mapping shared with the other tables, and then the fields whose units differ are overwritten.
 * Details are built here directly, with the lists below giving the text for each stored number.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

// The older desktop application: its choices in its order, and its units.
internal static partial class DiveLogMapping
{
    /// <summary>
    /// The position in each of these lists is the number in the database, so sorting, inserting or
    /// removing an entry would change the meaning of stored dives. 0 is nothing chosen; an
    /// environment of 4 gives "Cave/Cavern".
    /// </summary>
    public static readonly string[] ENVIRONMENT = ["", "Ocean/Sea", "Lake/Quarry", "River/Spring", "Cave/Cavern", "Pool", "Chamber", "Under Ice", "Other"];
    public static readonly string[] PLATFORM = ["", "Beach/Shore", "Pier", "Small boat", "Charter boat", "Live-aboard", "Barge", "Landside", "Hyperbaric Facility", "Other"];
    public static readonly string[] APPARATUS = ["", "SCUBA Open", "Rebreather", "Surface supplied", "Chamber", "Experimental", "Other"];
    public static readonly string[] BREATHING_GAS = ["", "Air", "Nitrox", "Heliox", "Trimix", "Oxygen", "Combination", "Other"];
    public static readonly string[] DECOMPRESSION = ["", "Safety stop", "In Water", "In Chamber", "Other", "None"];
    public static readonly string[] THERMAL_COMFORT = ["", "Comfortable", "Cold", "Very cold", "Hot"];
    public static readonly string[] WORKLOAD = ["", "Resting", "Light", "Moderate", "Severe", "Exhausting"];
    public static readonly string[] PROBLEMS =
        ["", "Equalization", "Vertigo", "Out of air", "Buoyancy", "Shared air", "Rapid ascent", "Sea Sickness", "Other", "None"];
    /// <summary>
    /// "None" is not the last entry here: 10 is "None", 11 "Other" and 12 "Deco reel".
    /// </summary>
    public static readonly string[] EQUIPMENT_MALFUNCTIONS =
    [
        "", "Face mask", "Fins", "Weight belt", "BC", "Thermal protection", "Dive computer", "Depth gauge", "Pressure Gauge", "Breathing Apparatus",
        "None", "Other", "Deco reel",
    ];
    /// <summary>
    /// "No" is 2, so that it differs from 0, a question left unanswered.
    /// </summary>
    public static readonly string[] ANY_SYMPTONS = ["", "Yes", "No"];
    public static readonly string[] EXPOSURE_TO_ALTITUDE =
        ["", "Commercial aircraft", "Unpressurized aircraft", "MedEvac aircraft", "Ground transportation", "Helicopter", "None"];

    public static DiveLogDetails ToDiveLogDetails(dive_info info)
    {
        var date = DateTimeExtensions.FromUnixTime(info.timestamp);
        // The timestamp is the moment of reading, not one from the row. The number "1" is
        // provisional, and CorvaneDesktopDataService replaces it. Notes gather the custom texts as
        // well, without empty ones: "Reef", "", "Calm" and "" become two lines, while Other1 to
        // Other3 still get each custom text by itself.
        return new(info.diveId.ToString(CultureInfo.InvariantCulture))
        {
            Timestamp = MachinePorts.Clock.GetUtcNow().UtcDateTime,
            DiveDate = date,
            Location = new(info.location),
            Site = new(info.site),
            Buddy = new(info.buddy),
            DateAndTime = new(date.ToString("G", CultureInfo.InvariantCulture)),
            DiveNumber = new("1"),
            Environment = Choice(ENVIRONMENT, info.environment),
            Platform = Choice(PLATFORM, info.platform),
            Apparatus = Choice(APPARATUS, info.apparatus),
            BreathingGas = Choice(BREATHING_GAS, info.breathingGas),
            Decompression = Choice(DECOMPRESSION, info.decompression),
            ThermalComfort = Choice(THERMAL_COMFORT, info.thermalComfort),
            Workload = Choice(WORKLOAD, info.workload),
            Problems = Choice(PROBLEMS, info.problems),
            Malfunctions = Choice(EQUIPMENT_MALFUNCTIONS, info.equipmentMalfunctions),
            Symptoms = Choice(ANY_SYMPTONS, info.anySymptoms),
            ExposureToAltitude = Choice(EXPOSURE_TO_ALTITUDE, info.exposureToAltitude),
            Notes = new(string.Join('\n', new[] { info.notes, info.custom1, info.custom2, info.custom3 }.Where(text => !string.IsNullOrEmpty(text)))),
            Other1 = new(info.custom1),
            Other2 = new(info.custom2),
            Other3 = new(info.custom3),
        };
    }

    /// <summary>The older desktop application's rows have the dive time in minutes, where newer tables have the dive's end.</summary>
    public static DiveLog ToCorvaneDiveLog(corvaneDesktop.dive_logs row)
    {
        var dive = ToDiveLog(row);
        // Only a dive for which the shared mapping found no time gets it from the minutes: 45
        // becomes 2700 seconds.
        if (dive.DiveLogFooter.DiveTimeInSeconds < 1) dive.DiveLogFooter.DiveTimeInSeconds = row.maxTime * 60;
        dive.DiveLogFooter.Timestamp = (uint)row.endTimestamp;
        return dive;
    }

    /// <summary>The older desktop application's samples have seconds, fractions of gases, and half of each pressure.</summary>
    public static DiveLogSample ToDiveLogRecordFromCorvaneDesktop(dive_log_records row)
    {
        // Has to come first, since it fills the same fields with the row's unconverted values.
        var sample = ToDiveLogRecord(row);
        sample.Time = row.currentTime * 1000;
        sample.SAC = row.RespiratoryMinuteVolume * 0.01f;
        // Rounded, because a product can fall just short of a whole number: in double precision
        // 0.29 * 100 is 28.999999999999996, which the cast alone would make 28.
        sample.CurrentGasO2Percent = (int)Math.Round(row.fractionO2 * 100);
        sample.CurrentGasHePercent = (int)Math.Round(row.fractionHe * 100);
        sample.WAISensor0Pressure = row.aiSensor0_PressurePSI * 2;
        sample.WAISensor1Pressure = row.aiSensor1_PressurePSI * 2;
        sample.WAISensor2Pressure = row.aiSensor2_PressurePSI * 2;
        sample.WAISensor3Pressure = row.aiSensor3_PressurePSI * 2;
        return sample;
    }

    /// <summary>
    /// A number that the list lacks gives the empty text, as 0 does, so an unknown choice does not
    /// cost the whole dive.
    /// </summary>
    private static XMLNode Choice(string[] choices, int index) => new(choices.TryGetValueWithDefault(index, ""));
}
