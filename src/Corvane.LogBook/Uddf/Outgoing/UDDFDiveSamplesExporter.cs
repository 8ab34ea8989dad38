using System.Globalization;
using Corvane.Dives;
using Corvane.Dives.CoreParserUtilities;

namespace Corvane.LogBook.Uddf;

/// <summary>The profile of a dive as waypoints. Gas, battery and oxygen pressure are told only where they change.</summary>
internal sealed class UDDFDiveSamplesExporter
{
    private const int WaypointsWithDiveMode = 11;
    private const int TanksWithTransmitter = 4;
    private const int OnGassing = 255;

    private readonly DiveLog _dive;
    private readonly UDDFDiveGasesExporter _gases;
    private readonly UddfIds _ids;
    private readonly bool[] _hasTransmitter;
    private readonly string?[] _tanks = new string?[TanksWithTransmitter];
    private readonly waypointTypeDivemode _diveMode;
    private readonly bool _isUnitKnown;
    private readonly SettingDefinitions.TemperatureUnits _temperatureUnit;

    public UDDFDiveSamplesExporter(DiveLog dive, IReadOnlyList<DiveLogSample> samples, UDDFDiveGasesExporter gases, UddfIds ids)
    {
        (_dive, _gases, _ids) = (dive, gases, ids);
        _hasTransmitter = [.. Enumerable.Range(0, TanksWithTransmitter).Select(tank => DiveLogTankPressureRetriever.AiDataIsValid(dive, samples, tank))];
        _diveMode = new() { type = ConvertCorvaneDiveModeToUDDF(dive) };
        _isUnitKnown = DiveLogDepthUtil.IsUnitKnown(dive);
        _temperatureUnit = DiveLogDepthUtil.DepthUnitsAreMetric(dive) ? SettingDefinitions.TemperatureUnits.Celcius : SettingDefinitions.TemperatureUnits.Fahrenheit;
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

    private waypointType[] GetSamplesFromDiveLog(DiveLogSample[] samples)
    {
        var points = new waypointType[samples.Length];
        var (gas, battery, ppO2) = (default(GasMix), 0f, 0f);
        var hasLoop = _diveMode.type is divemodeType.closedcircuit or divemodeType.semiclosedcircuit;
        for (var i = 0; i < samples.Length; i++)
        {
            var sample = samples[i];
            var point = points[i] = CreateWayPoint(sample);
            // A diver with a rebreather may still breathe on open circuit. After the first points, only changes are written.
            var circuit = CircuitOf(sample);
            if (i < WaypointsWithDiveMode) point.divemode = hasLoop ? new() { type = circuit } : _diveMode;
            else if (circuit != CircuitOf(samples[i - 1])) point.divemode = new() { type = circuit };

            if (sample.BatteryVoltage != battery)
                point.batterychargecondition = [new() { deviceref = _ids.Computer, Value = battery = sample.BatteryVoltage }];
            if (sample.AveragePPO2 != ppO2) point.calculatedpo2 = ppO2 = sample.AveragePPO2;
            if (new GasMix(sample.CurrentGasO2Percent, sample.CurrentGasHePercent) is var next && next != gas)
                point.switchmix = new() { @ref = _gases.GetMixId(gas = next) };
        }

        return points;
    }

    private waypointType CreateWayPoint(DiveLogSample sample) => new()
    {
        cns = NotZero(sample.CentralNervousSystemPercentage),
        decostop = GetDecoStop(sample),
        depth = DiveLogDepthUtil.AreSamplesReadable(_dive) ? DiveLogDepthUtil.GetDepthInMetres(sample, _dive.DiveLogHeader) : null,
        divetime = sample.TimeSinceStartInSeconds,
        tankpressure = GetTankPressures(sample) ?? [],
        temperature = GetTemperature(sample),
        gradientfactor = sample.Gf99 == OnGassing ? null : new() { Value = sample.Gf99 },
        nodecotime = NotZero(sample.CurrentNoDecoLimit * 60),
    };

    private IReadOnlyList<waypointTypeDecostop> GetDecoStop(DiveLogSample sample)
    {
        if (sample.NextStopTime <= 0 || sample.NextStopDepth == 0 || !_isUnitKnown) return [];
        var depth = (int)UnitConverter.ConvertDepth(sample.NextStopDepth, _dive.DiveLogHeader.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC);
        return [new() { kind = waypointTypeDecostopKind.mandatory, decodepth = depth, duration = sample.NextStopTime * 60 }];
    }

    private List<waypointTypeTankpressure>? GetTankPressures(DiveLogSample sample)
    {
        List<waypointTypeTankpressure>? pressures = null;
        for (var tank = 0; tank < TanksWithTransmitter; tank++)
        {
            if (!_hasTransmitter[tank] || sample.Transmitter(tank) is not { IsValid: true, Pressure: not 0 and var psi }) continue;
            _tanks[tank] ??= _ids.Claim(string.Create(CultureInfo.InvariantCulture, $"T{tank + 1}"));
            (pressures ??= []).Add(new() { @ref = _tanks[tank], Value = UnitConverter.PsiToPascal(psi) });
        }

        return pressures;
    }

    /// <summary>Kelvin, worked out from whole degrees Celsius.</summary>
    private float? GetTemperature(DiveLogSample sample)
    {
        var degrees = ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature);
        return _isUnitKnown && DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(degrees, _temperatureUnit == SettingDefinitions.TemperatureUnits.Celcius)
            ? UnitConverter.CelsiusToKelvin((int)UnitConverter.ConvertTemperature(degrees, _temperatureUnit, SettingDefinitions.TemperatureUnits.Celcius))
            : null;
    }

    private static float? NotZero(int value) => value == 0 ? null : value;
}
