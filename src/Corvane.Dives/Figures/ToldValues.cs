namespace Corvane.Dives;

/// <summary>
/// Answers what a dive tells. In samples and figures 0 also stands for "unknown": stored and exchanged dives know no other sign for
/// it. Whoever shows, compares or writes one of these values asks here, and gets none where nobody has recorded it.
/// </summary>
public sealed class ToldValues
{
    private const int FirstVersionWithTimeZone = 9;

    private readonly DiveLog _dive;

    private readonly bool _isRecorded;

    private readonly bool _hasStops, _hasTimeToSurface, _hasAtPlusFive, _hasNoDecoLimit, _hasGf99, _hasCns, _hasDecoCeiling;
    private readonly bool _hasGasTime, _hasAscentRate, _hasSafeAscentDepth, _hasSensor1, _hasSensor2, _hasSensor3;
    private readonly bool _hasAveloBuoyancy, _hasAveloPercentAir, _hasAveloRmv;

    /// <summary>Looks through the samples once. Make one for a dive, not one for each sample.</summary>
    /// <param name="samples">
    /// The profile. The dives of the log book have none, and start and end can do without: there header and footer answer.
    /// </param>
    public ToldValues(DiveLog dive, IReadOnlyList<DiveLogSample> samples)
    {
        _dive = dive;
        _isRecorded = IsRecorded(dive);
        _hasCns = _isRecorded || dive.DiveLogHeader.CnsPercent > 0 || dive.DiveLogFooter.CnsPercent > 0;
        _hasDecoCeiling = HasSettings(dive);
        foreach (var sample in samples)
        {
            _hasStops |= sample.NextStopTime != 0;
            _hasTimeToSurface |= sample.TimeToSurface != 0;
            _hasAtPlusFive |= sample.AtPlusFive != 0;
            _hasNoDecoLimit |= sample.CurrentNoDecoLimit != 0;
            _hasGf99 |= sample.Gf99 != 0;
            _hasCns |= sample.CentralNervousSystemPercentage != 0;
            _hasDecoCeiling |= sample.DecoCeiling != 0;
            _hasGasTime |= sample.WAISensorGasTimeRemaining != 0;
            _hasAscentRate |= sample.AscentRate != 0;
            _hasSafeAscentDepth |= sample.SafeAscentDepth != 0;
            _hasSensor1 |= sample.Sensor1Millivolts != 0;
            _hasSensor2 |= sample.Sensor2Millivolts != 0;
            _hasSensor3 |= sample.Sensor3Millivolts != 0;
            _hasAveloBuoyancy |= sample.AveloBuoyancyGrams != 0;
            _hasAveloPercentAir |= sample.AveloGasPercentRemaining != 0;
            _hasAveloRmv |= sample.AveloRMV != 0;
        }
    }

    /// <summary>Whether the dive tells anything of decompression. Only then does a sample without a stop say that none is due.</summary>
    public bool HasDecompression => _hasStops || _hasTimeToSurface || _hasNoDecoLimit;

    /// <summary>Percent.</summary>
    public int? StartCns => _hasCns ? _dive.DiveLogHeader.CnsPercent : null;

    /// <summary>Percent.</summary>
    public int? EndCns => _hasCns ? _dive.DiveLogFooter.CnsPercent : null;

    /// <summary>Whether the dive is from a dive computer of ours, which tells every value in all samples or in none.</summary>
    public static bool IsRecorded(DiveLog dive) => dive.FinalLog is { Product: not FinalLog.UNKNOWN_PRODUCT };

    /// <summary>
    /// Whether the log is the dive computer's own, in whose settings 0 and "off" are what it says. In a UDDF file nobody has told them,
    /// even if the dive was once recorded by such a computer.
    /// </summary>
    public static bool HasSettings(DiveLog dive) => IsRecorded(dive) && dive.ToldTankGases is null;

    /// <summary>A setting of the dive computer.</summary>
    public static T? Setting<T>(DiveLog dive, T value)
        where T : struct, IEquatable<T>
        => Told(value, HasSettings(dive));

    /// <summary>A setting that the oldest logs lack.</summary>
    public static int? TimeZoneOffsetInMinutes(DiveLog dive) => Told(dive.DiveLogHeader.TimeZoneOffsetInMinutes, HasTimeZone(dive));

    /// <inheritdoc cref="TimeZoneOffsetInMinutes"/>
    public static bool? DaylightSaving(DiveLog dive) => Told(dive.DiveLogHeader.DayLightSavings, HasTimeZone(dive));

    /// <summary>In the dive's own unit.</summary>
    public static float? GreatestDepth(DiveLog dive) => dive.DiveLogFooter.MaxDiveDepth is > 0 and var depth ? depth : null;

    /// <summary>Seconds.</summary>
    public static int? Duration(DiveLog dive) => dive.DiveLogFooter.DiveTimeInSeconds is > 0 and var seconds ? seconds : null;

    /// <summary>The highest gradient factor at the end of the dive, percent.</summary>
    public static float? EndGradientFactor(DiveLog dive) => dive.InterpretedLogData.PeakEndGF99 is > 0 and var factor ? factor : null;

    /// <summary>As recorded, in bar. <see cref="GasUtil.GetPPO2"/> also works it out, where it follows from gas and depth.</summary>
    public static float? AveragePPO2(DiveLogSample sample) => sample.AveragePPO2 > 0 ? sample.AveragePPO2 : null;

    /// <summary>Minutes. Some programs tell it only beside stops.</summary>
    public int? TimeToSurface(DiveLogSample sample) => Told(sample.TimeToSurface, isZeroTold: _hasTimeToSurface && _isRecorded);

    /// <summary>Minutes.</summary>
    public int? AtPlusFive(DiveLogSample sample) => Told(sample.AtPlusFive, isZeroTold: _hasAtPlusFive && _isRecorded);

    /// <summary>Minutes. Some programs tell none beside stops, where it is 0.</summary>
    public int? NoDecoLimit(DiveLogSample sample) => Told(sample.CurrentNoDecoLimit, isZeroTold: _hasNoDecoLimit && (_isRecorded || sample.NextStopDepth > 0));

    /// <inheritdoc cref="DiveLogSample.Gf99"/>
    public int? Gf99(DiveLogSample sample) => Told(sample.Gf99, _hasGf99);

    /// <summary>Percent.</summary>
    public int? Cns(DiveLogSample sample) => Told(sample.CentralNervousSystemPercentage, _hasCns);

    /// <summary>In the dive's own unit.</summary>
    public int? DecoCeiling(DiveLogSample sample) => Told(sample.DecoCeiling, _hasDecoCeiling);

    /// <summary>Minutes, or a code that says why there is no time.</summary>
    public int? GasTimeRemaining(DiveLogSample sample) => Told(sample.WAISensorGasTimeRemaining, _hasGasTime);

    public float? AscentRate(DiveLogSample sample) => Told(sample.AscentRate, _hasAscentRate);

    /// <inheritdoc cref="DiveLogSample.SafeAscentDepth"/>
    public float? SafeAscentDepth(DiveLogSample sample) => Told(sample.SafeAscentDepth, _hasSafeAscentDepth);

    /// <summary>What the oxygen sensors read.</summary>
    public (float? Sensor1, float? Sensor2, float? Sensor3) Millivolts(DiveLogSample sample)
        => (Told(sample.Sensor1Millivolts, _hasSensor1), Told(sample.Sensor2Millivolts, _hasSensor2), Told(sample.Sensor3Millivolts, _hasSensor3));

    public int? AveloBuoyancyGrams(DiveLogSample sample) => Told(sample.AveloBuoyancyGrams, _hasAveloBuoyancy);

    /// <summary>Percent.</summary>
    public int? AveloGasPercentRemaining(DiveLogSample sample) => Told(sample.AveloGasPercentRemaining, _hasAveloPercentAir);

    public int? AveloRMV(DiveLogSample sample) => Told(sample.AveloRMV, _hasAveloRmv);

    private static bool HasTimeZone(DiveLog dive) => HasSettings(dive) && DiveLogMetaDataResolver.GetLogVersion(dive) >= FirstVersionWithTimeZone;

    private static T? Told<T>(T value, bool isZeroTold)
        where T : struct, IEquatable<T>
        => isZeroTold || !value.Equals(default) ? value : null;
}
