using System.Globalization;
using System.Numerics;
using Corvane.Dives;
using Corvane.LogBook.Details;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Printing;

/// <summary>Writes down a dive for paper: every value as text in the diver's units, under the name of its field.</summary>
internal static partial class DiveLogPrintingModelFactory
{
    private const int MostTanks = 4;

    private static string NotApplicable => LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");

    /// <param name="diveLog">With its details and its whole profile.</param>
    public static DiveLogPrintingModel BuildDiveLogPrintingModel(DiveLog diveLog)
    {
        var model = new DiveLogPrintingModel(DiveLogSerialNumberUtil.GetDiveID(diveLog));
        string[] notes =
        [
            AddSummaryDataToPrintModel(diveLog, model),
            AddGearDataToPrintModel(diveLog, model),
            AddEnvironmentDataToPrintModel(diveLog, model),
            AddGassesDataToPrintModel(diveLog, model),
            AddProblemsDataToPrintModel(diveLog, model),
        ];
        AddDepthInfoToPrintingModel(diveLog, model);
        AddComputerDataToPrintModel(diveLog, model);
        model.TextFieldsDictionary[FIELD_ALL_DIVE_NOTES] = string.Concat(notes);
        model.PrintableDiveLogPlotModel = PrintableDiveLogPlotModelFactory.BuildPrintableDiveLogPlotModel(diveLog, diveLog.DiveLogSamples);
        return model;
    }

    private static string AddSummaryDataToPrintModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        var (details, fields) = (diveLog.DiveLogDetails, model.TextFieldsDictionary);
        fields[FIELD_SUMMARY_DIVE_NUMBER] = DiveLogMetaDataResolver.GetDiveNumber(diveLog);
        fields[FIELD_SUMMARY_DIVE_DATE] = UnitFormatter.FormatDateString(details.DiveDate, Settings.DateFormat);
        fields[FIELD_SUMMARY_DIVE_TIME] = details.DiveDate.ToString("HH:mm:ss", CultureInfo.InvariantCulture);
        fields[FIELD_SUMMARY_DIVE_LOCATION] = DivePlace.LocationOf(diveLog);
        fields[FIELD_SUMMARY_DIVE_SITE] = DivePlace.SiteOf(diveLog);
        fields[FIELD_SUMMARY_DIVE_BUDDY] = details.Buddy.ValueOrEmpty();
        return AddNotes(model, FIELD_SUMMARY_NOTES, heading: "", details.Notes);
    }

    private static string AddGearDataToPrintModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        var details = diveLog.DiveLogDetails;
        AddWithImage(model, FIELD_GEAR_APPARATUS, details.Apparatus);
        AddWithImage(model, FIELD_GEAR_DRESS, details.Dress);
        model.TextFieldsDictionary[FIELD_GEAR_GASSES_SIZE] = details.TankSize.ValueOrEmpty();
        model.TextFieldsDictionary[FIELD_GEAR_WEIGHT] = details.Weight.ValueOrEmpty();
        return AddNotes(model, FIELD_GEAR_NOTES, "Gear Notes:\n", details.GearNotes);
    }

    private static string AddEnvironmentDataToPrintModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        var (details, fields) = (diveLog.DiveLogDetails, model.TextFieldsDictionary);
        var (figures, surfacePressure) = (diveLog.InterpretedLogData, diveLog.DiveLogHeader.SurfacePressure);
        fields[FIELD_ENVIRONMENT_MIN_TEMP] = Temperature(diveLog, figures.MinTemp);
        fields[FIELD_ENVIRONMENT_MAX_TEMP] = Temperature(diveLog, figures.MaxTemp);
        fields[FIELD_ENVIRONMENT_AVG_TEMP] = Temperature(diveLog, figures.AverageTemp);
        fields[FIELD_ENVIRONMENT_SURFACE_PRESSURE] = TextIfSet(surfacePressure);
        fields[FIELD_ENVIRONMENT_AIR_TEMP] = details.AirTemperature.ValueOrEmpty() is { Length: > 0 } air ? air + FriendlyTemperatureUnit(Settings.TemperatureUnit) : "";
        fields[FIELD_ENVIRONMENT_VISIBILITY] = details.Visibility.ValueOrEmpty();
        AddWithImage(model, FIELD_ENVIRONMENT_WEATHER, details.Weather);
        AddWithImage(model, FIELD_ENVIRONMENT_PLATFORM, details.Platform);
        AddWithImage(model, FIELD_ENVIRONMENT_ENVIRONMENT, details.Environment);
        AddWithImage(model, FIELD_ENVIRONMENT_CONDITIONS, details.Conditions);
        return AddNotes(model, FIELD_ENVIRONMENT_NOTES, "Environment Notes:\n", details.EnvironmentNotes);
    }

    private static string AddGassesDataToPrintModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        var (header, fields) = (diveLog.DiveLogHeader, model.TextFieldsDictionary);
        var profile = TankProfileSerializer.ConvertStringToTankProfileData(diveLog.DiveLogDetails.TankProfileData.ValueOrEmpty()) ?? new();
        foreach (var (index, tank) in profile.TankData.Take(MostTanks).Index()) AddTankInfoToPrintingModel(model, index + 1, tank);
        fields[FIELD_GASSES_OC_GASES] = string.Join('-', DiveLogGasUtil.GetOcGasses(header));
        fields[FIELD_GASSES_CC_GASES] = string.Join('-', DiveLogGasUtil.GetCcGasses(header));
        return fields[FIELD_GASSES_NOTES] = AddNotes(model, FIELD_GASSES_NOTES, "Gases Notes:\n", diveLog.DiveLogDetails.GasNotes) + SidemountConsumption(diveLog, profile);
    }

    private static void AddTankInfoToPrintingModel(DiveLogPrintingModel model, int number, DiveLogTankData tank)
    {
        var sac = UnitConverter.PreciseRound(GasUtil.CalculateSacValueFromTankData(tank), 2);
        Add(FIELD_GASSES_START_PRESSURE_FORMAT, tank.HasPressure ? Pressure(tank.StartPressurePSI) : NotApplicable);
        Add(FIELD_GASSES_END_PRESSURE_FORMAT, tank.HasPressure ? Pressure(tank.EndPressurePSI) : NotApplicable);
        Add(FIELD_GASSES_AVERAGE_SAC_FORMAT, sac > 0 && float.IsFinite(sac) ? $"{Text(sac)} {FriendlyTankUnit(Settings.TankUnit)}/min" : NotApplicable);
        Add(FIELD_GASSES_NAME_FORMAT, tank.DiveTransmitter?.Name.Trim('\0'));

        void Add(string pattern, string? text) => model.TextFieldsDictionary[string.Format(CultureInfo.InvariantCulture, pattern, number)] = text;
    }

    private static string AddProblemsDataToPrintModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        var details = diveLog.DiveLogDetails;
        AddWithImage(model, FIELD_PROBLEMS_THERMAL_COMFORT, details.ThermalComfort);
        AddWithImage(model, FIELD_PROBLEMS_WORKLOAD, details.Workload);
        AddWithImage(model, FIELD_PROBLEMS_PROBLEMS, details.Problems);
        AddWithImage(model, FIELD_PROBLEMS_EQUIPMENT_MALFUNCTION, details.Malfunctions);
        AddWithImage(model, FIELD_PROBLEMS_ANY_SYMPTOMS, details.Symptoms);
        AddWithImage(model, FIELD_PROBLEMS_EXPOSURE_TO_ALTITUDE, details.ExposureToAltitude);
        return AddNotes(model, FIELD_PROBLEMS_NOTES, "Problems Notes:\n", details.IssueNotes);
    }

    private static void AddDepthInfoToPrintingModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        model.TextFieldsDictionary[FIELD_BOTTOM_TIME] = PrintableDiveLogPlotModelFactory.GetBottomTime(diveLog);
        model.TextFieldsDictionary[FIELD_DEPTH_AVERAGE] = PrintableDiveLogPlotModelFactory.GetAverageDepth(diveLog);
        model.TextFieldsDictionary[FIELD_DEPTH_MAX] = PrintableDiveLogPlotModelFactory.GetMaxDepth(diveLog);
    }

    private static void AddComputerDataToPrintModel(DiveLog diveLog, DiveLogPrintingModel model)
    {
        var (header, footer, fields) = (diveLog.DiveLogHeader, diveLog.DiveLogFooter, model.TextFieldsDictionary);
        var (name, logVersion) = (DiveLogProductUtil.FriendlyProductName(diveLog.FinalLog), DiveLogMetaDataResolver.GetLogVersion(diveLog));
        var told = new ToldValues(diveLog, diveLog.DiveLogSamples);
        fields[FIELD_COMPUTER_MODEL] = name;
        fields[FIELD_COMPUTER_SERIAL_NUMBER] = DiveLogSerialNumberUtil.FindSerialString(diveLog) ?? NotApplicable;
        fields[FIELD_COMPUTER_FIRMWARE_VERSION] = TextIfSet((int)header.FirmwareVersion);
        fields[FIELD_COMPUTER_LOG_VERSION] = TextIfSet(logVersion);
        fields[FIELD_COMPUTER_BATTERY_TYPE] = DiveLogBatteryUtil.GetBatteryType(header);
        fields[FIELD_COMPUTER_BATTERY_V_START] = TextIfSet(header.InternalBatteryVoltage);
        fields[FIELD_COMPUTER_BATTERY_V_END] = TextIfSet(footer.InternalBatteryVoltage);
        fields[FIELD_COMPUTER_MODE] = DiveLogModeUtils.GetModeName(header.Mode, header.OCRecSubMode, logVersion);
        fields[FIELD_COMPUTER_SAMPLE_RATE] = TextIfSet(header.SampleRateMs);
        fields[FIELD_COMPUTER_RECORDED_UNITS] = ToldValues.Setting(diveLog, header.DepthUnitSystem) is null || !DiveLogDepthUtil.IsUnitKnown(diveLog) ? NotApplicable : DiveLogDepthUtil.DepthUnitsAreMetric(diveLog) ? "Metric" : "Imperial";
        fields[FIELD_COMPUTER_SALINITY_SETTINGS] = DiveLogEnvironmentUtils.GetSalinityString(header.Salinity);
        fields[FIELD_COMPUTER_DECO_MODEL] = DecoModelUtil.DecoModelString(header.DecoModel);
        fields[FIELD_COMPUTER_CONSERVATISM] = DecoModelUtil.GetConservatismString(diveLog);
        fields[FIELD_COMPUTER_CNS_START] = TextIfTold(told.StartCns);
        fields[FIELD_COMPUTER_CNS_END] = TextIfTold(told.EndCns);
        fields[FIELD_COMPUTER_DAYLIGHT_SAVINGS] = ToldValues.DaylightSaving(diveLog) is { } isOn ? isOn ? "On" : "Off" : NotApplicable;
        fields[FIELD_COMPUTER_TIMEZONE_OFFSET] = TextIfTold(ToldValues.TimeZoneOffsetInMinutes(diveLog));
        fields[FIELD_COMPUTER_END_SURFACE_GF] = header.DecoModel != DiveLogHeader.DECO_MODEL_DCIEM && ToldValues.EndGradientFactor(diveLog) is { } factor ? $"{Text(factor)} %" : NotApplicable;
        AddImageField(model, FIELD_COMPUTER_DIVE_COMPUTER, name);
    }

    /// <summary>The notes end in an empty line, so that others can follow.</summary>
    private static string AddNotes(DiveLogPrintingModel model, string key, string heading, XMLNode? notes)
        => model.TextFieldsDictionary[key] = notes.ValueOrEmpty() is { Length: > 0 } text ? $"{heading}{text}\n\n" : "";

    private static void AddWithImage(DiveLogPrintingModel model, string key, XMLNode? detail)
    {
        model.TextFieldsDictionary[key] = detail.ValueOrEmpty();
        AddImageField(model, key, detail.ValueOrEmpty());
    }

    /// <summary>The picture's file is named after the value, without slashes, as these would mean folders.</summary>
    private static void AddImageField(DiveLogPrintingModel model, string key, string? value)
    {
        if (value is not null) model.ImageFieldsDictionary[key + FIELD_POSTFIX_IMAGE] = value.Replace("/", "", StringComparison.Ordinal);
    }

    /// <summary>The gas consumption from all tanks of a sidemount dive together; empty for a single tank, and where it isn't known.</summary>
    private static string SidemountConsumption(DiveLog diveLog, TankProfileData profile)
    {
        var tanks = DiveLogGtrUtil.GetGTRTanks(diveLog);
        if (tanks.Count < 2 || RecordedGases.ConsumptionInPsi(diveLog, profile) is not { } consumption) return "";
        var transmitters = TankTransmitterProfileRetriever.GetTransmitterProfileForDive(diveLog);
        var titles = tanks.Select(index => DiveLogByteUtil.GetTankTitleText($"Tank {index + 1}", transmitters[index].Name, transmitters[index].IsOn));
        return $"Sidemount SAC:\n{string.Join(',', titles)}: {DiveLogByteUtil.PressureText(consumption)} {FriendlyTankUnit(Settings.TankUnit)}/MIN\n\n";
    }

    private static string Pressure(string? stored)
        => GasUtil.ConvertPSIPressureStringToSettingsUnit(stored) is >= 0 and var pressure ? $"{Text(pressure)} {FriendlyTankUnit(Settings.TankUnit)}" : NotApplicable;

    private static string Temperature(DiveLog diveLog, float recorded)
    {
        // A temperature that was never set is a number far outside the sensor's range.
        if (!DiveLogDepthUtil.IsUnitKnown(diveLog) || !DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(recorded, DiveLogDepthUtil.DepthUnitsAreMetric(diveLog))) return NotApplicable;
        var number = UnitConverter.ConvertTemperature(recorded, Settings.ToTemperatureUnits(diveLog.DiveLogHeader.DepthUnitSystem), Settings.TemperatureUnit);
        return Text(UnitConverter.PreciseRound(number, 1)) + FriendlyTemperatureUnit(Settings.TemperatureUnit);
    }

    /// <summary>A number that is 0 or below is unknown, as often in dives from other programs.</summary>
    private static string TextIfSet<T>(T number) where T : INumber<T> => number > T.Zero ? Text(number) : NotApplicable;

    private static string TextIfTold(int? number) => number is { } known ? Text(known) : NotApplicable;

    private static string Text(IFormattable number) => number.ToString(null, CultureInfo.CurrentCulture);
}
