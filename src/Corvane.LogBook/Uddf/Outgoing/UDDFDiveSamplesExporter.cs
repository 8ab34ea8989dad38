/*
 * Converts the displayable samples of a dive into waypoints, all within the constructor. It first
 * works out what holds for the whole dive, such as units, dive mode and which tanks have valid
 * data. Then it walks the samples once, in order, and keeps the last told gas, battery voltage and
 * oxygen pressure to decide what a point must say. The same walk registers unlisted gases with the
 * gas exporter and claims the tank ids that Tanks returns.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.Dives.CoreParserUtilities;

namespace Corvane.LogBook.Uddf;

/// <summary>The profile of a dive as waypoints. Gas and battery are told only where they change, and so is the oxygen pressure of the loop.</summary>
internal sealed class UDDFDiveSamplesExporter
{
    private const int WaypointsWithDiveMode = 11;
    private const int TanksWithTransmitter = 4;
    /// <summary>
    /// Stands for a gradient factor below 0. No element is written for it; on import,
    /// UDDFWaypointsToRecords puts 255 back into points without one, provided that some point has a
    /// factor above 0.
    /// </summary>
    private const int OnGassing = 255;

    private readonly DiveLog _dive;
    private readonly ToldValues _told;
    private readonly UDDFDiveGasesExporter _gases;
    private readonly UddfIds _ids;
    private readonly bool[] _hasTransmitter;
    /// <summary>
    /// Indexed by transmitter; an entry stays null until that tank's first usable reading.
    /// </summary>
    private readonly string?[] _tanks = new string?[TanksWithTransmitter];
    private readonly waypointTypeDivemode _diveMode;
    /// <summary>
    /// Without a known unit, stops and temperatures are left out, and the recorded oxygen pressure
    /// is used instead of a calculated one.
    /// </summary>
    private readonly bool _isUnitKnown;
    private readonly SettingDefinitions.TemperatureUnits _temperatureUnit;

    public UDDFDiveSamplesExporter(DiveLog dive, IReadOnlyList<DiveLogSample> samples, UDDFDiveGasesExporter gases, UddfIds ids)
    {
        (_dive, _told, _gases, _ids) = (dive, new(dive, samples), gases, ids);
        // Judged on the whole profile, not on the trimmed samples that become waypoints.
        _hasTransmitter = [.. Enumerable.Range(0, TanksWithTransmitter).Select(tank => DiveLogTankPressureRetriever.AiDataIsValid(dive, samples, tank))];
        _diveMode = new() { type = ConvertCorvaneDiveModeToUDDF(dive) };
        _isUnitKnown = DiveLogDepthUtil.IsUnitKnown(dive);
        _temperatureUnit = DiveLogDepthUtil.DepthUnitsAreMetric(dive) ? SettingDefinitions.TemperatureUnits.Celcius : SettingDefinitions.TemperatureUnits.Fahrenheit;
        // Must stay last: the walk reads the fields set above.
        WayPoints = GetSamplesFromDiveLog(DiveLogSampleTrimmer.GetDisplayableSamples(dive, samples));
    }

    public IReadOnlyList<waypointType> WayPoints { get; }

    /// <summary>The ids of the tanks whose pressure was recorded.</summary>
    public IEnumerable<string> Tanks => _tanks.OfType<string>();

    private static divemodeType ConvertCorvaneDiveModeToUDDF(DiveLog dive) => dive.DiveLogHeader.Mode switch
    {
        DiveLogModeUtils.MODE_CC_BO_1 or DiveLogModeUtils.MODE_CC_BO_2 => divemodeType.closedcircuit,
        DiveLogModeUtils.MODE_SC_BO => divemodeType.semiclosedcircuit,
        // With the format's other word for a freedive, older installations take the depths for pressures.
        DiveLogModeUtils.MODE_FREEDIVE => divemodeType.apnoe,
        _ => divemodeType.opencircuit,
    };

    private static divemodeType CircuitOf(DiveLogSample sample)
        => DiveLogModeUtils.GetDiveModeValueFromCircuitSetting(sample.CircuitMode, sample.CircuitSwitchType) switch
        {
            DiveLogModeUtils.SAMPLE_MODE_CC_BO => divemodeType.closedcircuit,
            DiveLogModeUtils.SAMPLE_MODE_SC_BO => divemodeType.semiclosedcircuit,
            _ => divemodeType.opencircuit,
        };

    /// <summary>
    /// The CNS values from before and after the dive replace those of the first and last point;
    /// with fewer than two samples they are not written.
    /// </summary>
    private waypointType[] GetSamplesFromDiveLog(DiveLogSample[] samples)
    {
        var points = new waypointType[samples.Length];
        // These count as already told, so a battery that reads 0 from the start gets no element.
        var (gas, battery, ppO2) = (default(GasMix), 0f, 0f);
        var hasLoop = _diveMode.type is divemodeType.closedcircuit or divemodeType.semiclosedcircuit;
        divemodeType? lastCircuit = null;
        for (var i = 0; i < samples.Length; i++)
        {
            var sample = samples[i];
            var point = points[i] = CreateWayPoint(sample);
            // A diver with a rebreather may still breathe on open circuit. After the first points, only changes are written.
            var circuit = CircuitOf(sample);
            var hasNewCircuit = lastCircuit is not null && circuit != lastCircuit;
            lastCircuit = circuit;
            // Indexes 0 to 10 each carry a mode. Later, a bail-out at index 40 writes opencircuit
            // there, and the return to the loop at index 60 writes closedcircuit; the points
            // between have none.
            if (i < WaypointsWithDiveMode) point.divemode = hasLoop ? new() { type = circuit } : _diveMode;
            else if (hasNewCircuit) point.divemode = new() { type = circuit };

            if (sample.BatteryVoltage != battery)
                point.batterychargecondition = [new() { deviceref = _ids.Computer, Value = battery = sample.BatteryVoltage }];
            // Some readers carry the last value on, after a bail-out that of the loop. So what follows a value is told, even if worked out.
            // On open circuit others don't, so there each point has its own.
            var oxygen = ppO2 == 0 ? sample.AveragePPO2 : GetPPO2(sample);
            // On the loop, 1.2, 1.2, 1.3 is written at the first and third point. A 0 after a
            // value is written too, as it differs, and it makes the next point start again from
            // the recorded AveragePPO2.
            if (oxygen != ppO2 || (oxygen > 0 && (!hasLoop || hasNewCircuit || circuit == divemodeType.opencircuit))) point.calculatedpo2 = ppO2 = oxygen;
            // A gas that the header does not list is added to the definitions by GetMixId, so the
            // reference has a target.
            if (new GasMix(sample.CurrentGasO2Percent, sample.CurrentGasHePercent) is var next && next != gas)
                point.switchmix = new() { @ref = _gases.GetMixId(gas = next) };
        }

        // What the dive computer had before and after the dive.
        if (points is [var first, .., var last]) (first.cns, last.cns) = (_told.StartCns, _told.EndCns);
        return points;
    }

    /// <summary>
    /// CNS and no-deco time of 0 are left out; the importer keeps the last CNS and takes a missing
    /// no-deco time as 0. Minutes become seconds: 12 gives 720.
    /// </summary>
    private waypointType CreateWayPoint(DiveLogSample sample) => new()
    {
        cns = NotZero(_told.Cns(sample)),
        decostop = GetDecoStop(sample),
        depth = DiveLogDepthUtil.AreSamplesReadable(_dive) ? DiveLogDepthUtil.GetDepthInMetres(sample, _dive.DiveLogHeader) : null,
        divetime = sample.TimeSinceStartInSeconds,
        tankpressure = GetTankPressures(sample) ?? [],
        temperature = GetTemperature(sample),
        gradientfactor = _told.Gf99(sample) is { } factor and not OnGassing ? new() { Value = factor } : null,
        nodecotime = NotZero(_told.NoDecoLimit(sample) * 60),
    };

    private IReadOnlyList<waypointTypeDecostop> GetDecoStop(DiveLogSample sample)
    {
        if (sample.NextStopTime <= 0 || sample.NextStopDepth == 0 || !_isUnitKnown) return [];
        // The cast cuts to whole metres: a stop at 10 ft is 3.048 m and is written as 3.
        var depth = (int)UnitConverter.ConvertDepth(sample.NextStopDepth, _dive.DiveLogHeader.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC);
        return [new() { kind = waypointTypeDecostopKind.mandatory, decodepth = depth, duration = sample.NextStopTime * 60 }];
    }

    private List<waypointTypeTankpressure>? GetTankPressures(DiveLogSample sample)
    {
        List<waypointTypeTankpressure>? pressures = null;
        for (var tank = 0; tank < TanksWithTransmitter; tank++)
        {
            if (!_hasTransmitter[tank] || sample.Transmitter(tank) is not { IsValid: true, Pressure: not 0 and var psi }) continue;
            // Claimed once, at the first usable reading, so that all points of a tank share one id
            // and Tanks lists no tank without readings. Index 2 asks for "T3".
            _tanks[tank] ??= _ids.Claim(string.Create(CultureInfo.InvariantCulture, $"T{tank + 1}"));
            (pressures ??= []).Add(new() { @ref = _tanks[tank], Value = UnitConverter.PsiToPascal(psi) });
        }

        return pressures;
    }

    /// <summary>Kelvin, worked out from whole degrees Celsius.</summary>
    private float? GetTemperature(DiveLogSample sample)
    {
        var degrees = ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature);
        // The range is checked in the log's own unit, before conversion. The cast then drops the
        // fraction: 70 °F is 21.1 °C, becomes 21 and is written as 294.15 K.
        return _isUnitKnown && DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(degrees, _temperatureUnit == SettingDefinitions.TemperatureUnits.Celcius)
            ? UnitConverter.CelsiusToKelvin((int)UnitConverter.ConvertTemperature(degrees, _temperatureUnit, SettingDefinitions.TemperatureUnits.Celcius))
            : null;
    }

    /// <summary>Bar, 0 when it is unknown.</summary>
    private float GetPPO2(DiveLogSample sample) => _isUnitKnown
        ? GasUtil.GetPPO2(_dive, sample, GasUtil.AbsolutePressureATA(_dive.DiveLogHeader.SurfacePressure, DiveLogDepthUtil.GetDepthInMetres(sample, _dive.DiveLogHeader))) ?? 0
        : sample.AveragePPO2;

    /// <summary>
    /// An unknown value, null, stays null.
    /// </summary>
    private static float? NotZero(int? value) => value == 0 ? null : value;
}
