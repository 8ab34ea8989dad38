/*
 * Computes a whole dive in the constructor and leaves the result in Log. Swim repeats one cycle
 * per sample: it asks the decompression model for its figures, records events and a sample, moves
 * the diver second by second and then breathes for the whole interval. The route steers until its
 * last point; after that the figures do, so a stop found for one sample guides the movement up to
 * the next. The steps change shared fields in turn, which makes their order matter. A finished
 * dive can be another plan's Before and hand on its tissues and oxygen load.
 */
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>
/// How a planned dive went: the diver swims the route and then goes up as the dive computer says, strays a little,
/// breathes and cools; the dive computer works out decompression (ZH-L16C with gradient factors) and records it all.
/// </summary>
public sealed class SimulatedDive
{
    private const int SecondsUntilFirstFigures = 120;
    private const double PsiPerBar = 14.5038;
    private const int ReserveBar = 50;
    private const byte StartOfDive = 11;
    private const byte Co2Reading = 29;
    private const byte TagSet = 38;

    private readonly DivePlan _plan;
    private readonly DecoComputer _deco;
    private readonly OxygenClock _oxygen;
    private readonly BreathingLoop? _loop;
    private readonly PumpedTank? _pumpedTank;
    private readonly double[] _bar;
    private readonly int[] _transmitters;
    /// <summary>
    /// Holds samples and event records in the order they happened. Only events have RawBytes, and
    /// that is how RecordEvent and Footer tell the two apart.
    /// </summary>
    private readonly List<DiveLogSample> _entries = [];
    private readonly Wander _stray, _swell, _effort;

    private int _second, _cylinder, _secondsOnWrongGas, _secondsNearSurface;
    private double _depth, _speed, _deepest, _temperature, _averageBreathing;
    private DecoFigures _figures;

    public SimulatedDive(DivePlan plan)
    {
        _plan = plan;
        (_stray, _swell, _effort) = (new(plan.Number, 100), new(plan.Number + 1, 14), new(plan.Number + 2, 150));
        _bar = [.. plan.Cylinders.Select(cylinder => cylinder.Bar)];
        // Indices of the cylinders that name a transmitter, so a slot in the sample is not a
        // cylinder number: if only the second of two cylinders had one, slot 0 would show cylinder
        // 1.
        _transmitters = [.. Enumerable.Range(0, _bar.Length).Where(i => plan.Cylinders[i].Transmitter != "")];
        _temperature = plan.Water.Surface + 2;
        _averageBreathing = plan.Breathing;
        _loop = plan.Rebreather is { } rebreather ? new(rebreather, plan.Water) : null;
        _pumpedTank = plan.Mode == DiveLogModeUtils.MODE_AVELO ? new() : null;
        _deco = new(TissuesBefore(plan), plan.Water, plan.GradientFactors, plan.LastStop, BreathOnTheWayUp);
        _oxygen = new(plan.Before?.Dive._oxygen.Percent ?? 0);
        // The load halves every 90 minutes, so a pause of 145 minutes leaves about a third of it.
        // Without an earlier dive both lines work on zero.
        _oxygen.Rest(plan.Before?.Minutes ?? 0);

        var header = ComputerRecord.Header(plan);
        // Read after the rest and before Swim, which raises the load; the footer reads the same
        // clock after the dive.
        header.CnsPercent = (int)_oxygen.Percent;
        header.SampleRateMs = _plan.SecondsBetweenSamples * 1_000;
        var surfacedAt = Swim(header.EndDiveDelay);
        Log = new()
        {
            DiveLogHeader = header,
            DiveLogFooter = Footer(surfacedAt),
            FinalLog = ComputerRecord.Final(plan.Computer),
            DiveLogSamples = _entries,
        };
    }

    public DiveLog Log { get; }

    private static Tissues TissuesBefore(DivePlan plan)
    {
        if (plan.Before is not { } before) return new(plan.Water.Pressure(0));
        // Works on a copy, so the earlier dive keeps its own final state. The minutes of air at
        // the surface count from the end of its recording, since Swim goes on breathing after the
        // diver has surfaced.
        var tissues = before.Dive._deco.Tissues.Copy();
        tissues.Breathe(new(new(21, 0)), plan.Water.Pressure(0), before.Minutes);
        return tissues;
    }

    /// <summary>The second at which the diver surfaced; the dive computer goes on for a while.</summary>
    private int Swim(int secondsAtSurface)
    {
        // Stands for "not yet surfaced". Subtracting the delay keeps the sum in the loop's
        // condition from overflowing before the real value is known.
        var surfacedAt = int.MaxValue - secondsAtSurface;
        RecordEvent(StartOfDive);
        while (_second <= surfacedAt + secondsAtSurface)
        {
            _figures = _deco.Figures(Breath, _depth);
            RecordEvents();
            _entries.Add(Sample());
            for (var i = 0; i < _plan.SecondsBetweenSamples; i++) Move();
            Breathe();
            // Minimum keeps the first moment at the surface while the recording runs on. A surface
            // break within the route does not end the dive, because the way up begins only at the
            // route's last point.
            if (IsOnTheWayUp && _depth == 0) surfacedAt = Math.Min(surfacedAt, _second);
        }

        return surfacedAt;
    }

    private double MinutesBetweenSamples => _plan.SecondsBetweenSamples / 60.0;

    private bool IsOnTheWayUp => _second / 60.0 >= _plan.Route[^1].Minute;

    private void Move()
    {
        _second++;
        var wanted = WantedDepth();
        var fastestUp = _depth < 6 ? 4.0 / 60 : 9.0 / 60;
        // Speeds are in metres per second. The diver aims to cover a twelfth of the remaining way
        // each second, within the limits, so at 9 m per minute the ascent slows from 1.8 m before
        // the goal. Taking on 15 percent of the difference smooths the change.
        _speed += (Math.Clamp((wanted - _depth) / 12, -fastestUp, 18.0 / 60) - _speed) * 0.15;
        _depth = Math.Max(0, _depth + _speed);
        // The approach gets ever slower, but Swim and others test for a depth of exactly 0, so the
        // last 30 cm are cut short.
        if (_depth < 0.3 && wanted == 0) (_depth, _speed) = (0, 0);
        _deepest = Math.Max(_deepest, _depth);
    }

    private double WantedDepth()
    {
        if (!IsOnTheWayUp) return RouteAt(_second / 60.0);
        // Counts seconds, so this method must be called just once per Move. Without a required
        // stop, a dive deeper than 10 m pauses near 5 m until 180 seconds above 7 m have passed.
        if (_depth < 7) _secondsNearSurface++;
        // Divers stay a little below a stop, never above it.
        if (_figures.StopDepth > 0) return _figures.StopDepth + 0.3 + 0.3 * _stray.At(_second);
        return _deepest > 10 && _secondsNearSurface < 180 ? Math.Min(5, _depth) + 0.5 * _stray.At(_second) : 0;
    }

    /// <summary>
    /// Finds the first point later than the given minute and interpolates from the one before it:
    /// between (1.5, 7) and (5, 27), minute 3.25 gives 17 m. The minute must lie before the last
    /// point, which IsOnTheWayUp ensures. Straying fades out above 10 m and cannot bring a
    /// submerged diver to the surface.
    /// </summary>
    private double RouteAt(double minute)
    {
        var next = Array.FindIndex(_plan.Route, point => point.Minute > minute);
        var (from, to) = (_plan.Route[next - 1], _plan.Route[next]);
        var depth = double.Lerp(from.Depth, to.Depth, (minute - from.Minute) / (to.Minute - from.Minute));
        return depth < 0.5 ? 0 : Math.Max(0.5, depth + _plan.Unrest * _stray.At(_second) * Math.Min(1, depth / 10));
    }

    /// <summary>
    /// The loop goes first because Breath takes its gas from it. On a loop or at the surface no
    /// cylinder is drained.
    /// </summary>
    private void Breathe()
    {
        _loop?.Breathe(_depth, MinutesBetweenSamples);
        _deco.Breathe(Breath, _depth, MinutesBetweenSamples);
        _oxygen.Breathe(Breath.Oxygen(_plan.Water.Pressure(_depth)), MinutesBetweenSamples);
        _temperature += (_plan.Water.Temperature(_depth) - _temperature) * 0.12;
        if (_loop is not null || _depth == 0) return;

        var effort = _plan.Breathing * (1 + 0.2 * _effort.At(_second)) * (IsOnTheWayUp ? 0.85 : 1);
        // Deeper means more gas: 15 litres a minute at 3 bar for 10 seconds are 7.5 litres, or 0.5
        // bar from a 15-litre cylinder.
        var litres = effort * MinutesBetweenSamples * _plan.Water.Pressure(_depth);
        _averageBreathing += (effort - _averageBreathing) / 12;
        _bar[_cylinder] -= litres / _plan.Cylinders[_cylinder].Litres;
        _pumpedTank?.Use(litres, IsOnTheWayUp);
        ChooseCylinder();
    }

    /// <summary>
    /// A new gas is taken only after 40 seconds of being due, and samples report a needed switch
    /// meanwhile. With equal gases the diver changes once another cylinder is over 30 bar fuller:
    /// at 214, 211 and 209 bar the first is used until it falls below 181.
    /// </summary>
    private void ChooseCylinder()
    {
        var gas = IsOnTheWayUp ? GasOnTheWayUp(_depth) : _plan.Cylinders[0].Gas;
        _secondsOnWrongGas = gas == _plan.Cylinders[_cylinder].Gas ? 0 : _secondsOnWrongGas + _plan.SecondsBetweenSamples;
        if (_secondsOnWrongGas is > 0 and < 40) return;

        // Cylinders of the same gas are emptied in turn.
        var fullest = Enumerable.Range(0, _bar.Length).Where(i => _plan.Cylinders[i].Gas == gas).MaxBy(i => _bar[i]);
        if (_secondsOnWrongGas > 0 || _bar[fullest] > _bar[_cylinder] + 30) (_cylinder, _secondsOnWrongGas) = (fullest, 0);
    }

    /// <summary>
    /// At least one cylinder needs no switch depth, or nothing is left to choose deeper down. The
    /// margin of 0.7 m lets a diver at 6.3 m use the gas for the 6 m stop.
    /// </summary>
    private GasMix GasOnTheWayUp(double depth) => _plan.Cylinders
        .Where(cylinder => cylinder.SwitchDepth is null || depth <= cylinder.SwitchDepth + 0.7)
        .MaxBy(cylinder => cylinder.Gas.O2Percent)!.Gas;

    private Breath Breath => _loop?.Breath ?? new(_plan.Cylinders[_cylinder].Gas);

    private Breath BreathOnTheWayUp(double depth)
        => _plan.Rebreather is { } rebreather ? new(rebreather.Diluent, rebreather.HighSetPoint) : new(GasOnTheWayUp(depth));

    private void RecordEvents()
    {
        foreach (var tag in _plan.Tags)
        {
            // Both divisions drop the remainder, so a tag falls into the one interval that
            // contains it: with 10 seconds between samples, 1,414 and 1,410 both give 141.
            if ((int)(tag.Minute * 60) / _plan.SecondsBetweenSamples == _second / _plan.SecondsBetweenSamples) RecordEvent(TagSet, tag.Heading, tag.Kind);
        }

        // This maker's loops measure the carbon dioxide behind the scrubber, in tenths of parts per million.
        var isMeasured = _plan.Computer.Oem == DiveLogHeader.OEM_IQSUB && _second % 60 == 0;
        if (isMeasured) RecordEvent(Co2Reading, (int)(2_600 + _second / 4 + 900 * _effort.At(_second)));
    }

    /// <summary>
    /// The parameters first and second are the event's two values; the time comes from the field
    /// _second. Events are numbered from 0 by counting those already recorded.
    /// </summary>
    private void RecordEvent(byte type, int first = 0, int second = 0)
    {
        // The oldest computers keep no events with a dive.
        if (_plan.Computer.LogVersion < 7) return;
        _entries.Add(new()
        {
            RawBytes = new LogRecord(32, 0, 0x30, type)
                .Word(2, _entries.Count(entry => entry.RawBytes is not null))
                .Quad(4, _plan.StartSeconds + _second)
                .Quad(8, first)
                .Quad(12, second)
                .Bytes,
        });
    }

    /// <summary>
    /// The swell changes only the recorded depth, and only from 1 m down, so surface samples stay
    /// at 0 and decompression follows the real depth.
    /// </summary>
    private DiveLogSample Sample()
    {
        var isAtSurface = _depth == 0;
        var gas = Breath.Gas;
        var sample = new DiveLogSample
        {
            Depth = _plan.InOwnUnit(_depth < 1 ? _depth : _depth + 0.12 * _swell.At(_second)),
            NextStopDepth = _plan.StopInOwnUnit(_figures.StopDepth),
            NextStopTime = _figures.StopMinutes,
            CurrentNoDecoLimit = _figures.NoDecoLimit,
            TimeToSurface = isAtSurface ? 0 : _figures.TimeToSurface,
            AtPlusFive = isAtSurface ? 0 : _figures.AtPlusFive,
            DecoCeiling = (int)Math.Ceiling(_plan.InOwnUnit(_figures.Ceiling)),
            Gf99 = _figures.Gf99,
            CentralNervousSystemPercentage = (int)_oxygen.Percent,
            AveragePPO2 = (float)Breath.Oxygen(_plan.Water.Pressure(_depth)),
            CurrentGasO2Percent = gas.O2Percent,
            CurrentGasHePercent = gas.HePercent,
            GasSwitchNeeded = _secondsOnWrongGas > 0,
            CircuitMode = _loop is null ? 1 : 0,
            WaterTemperature = _plan.RecordedTemperature(_temperature),
            BatteryVoltage = (float)(3.94 - _second * 0.00001),
            BatteryPercentRemaining = 86 - _second / 1_500,
            WAISensorGasTimeRemaining = GasTimeRemaining(),
            sac_data = AirConsumption(),
            sensor0_data = TransmitterWord(0),
            sensor1_data = TransmitterWord(1),
            sensor2_data = TransmitterWord(2),
            sensor3_data = TransmitterWord(3),
        };
        if (_loop is not null) AddLoop(ref sample, _loop);
        if (_pumpedTank is not null) AddPumpedTank(ref sample, _pumpedTank);
        return sample;
    }

    private void AddLoop(ref DiveLogSample sample, BreathingLoop loop)
    {
        sample.ExternalPPO2 = 1;
        sample.CurrentPPO2SetPoint = (int)Math.Round(loop.SetPoint * 100);
        sample.SolenoidFiredCount = loop.SolenoidFired;
        sample.Sensor1Millivolts = loop.Millivolts(0, _second);
        sample.Sensor2Millivolts = loop.Millivolts(1, _second);
        sample.Sensor3Millivolts = loop.Millivolts(2, _second);
        sample.HpO2Pressure = (int)(loop.OxygenBar * PsiPerBar);
        sample.HpDilPressure = (int)(loop.DiluentBar * PsiPerBar);
    }

    private void AddPumpedTank(ref DiveLogSample sample, PumpedTank tank)
    {
        sample.AveloGasPercentRemaining = (int)(_bar[0] / _plan.Cylinders[0].Bar * 100);
        sample.AveloBuoyancyGrams = (int)tank.BuoyancyGrams;
        sample.AveloPumpingStatus = (int)tank.Pump;
        sample.AveloRMV = _second < SecondsUntilFirstFigures ? 0xFFF9 : (int)(_averageBreathing * 100);
    }

    /// <summary>
    /// Pressure in steps of 2 psi: 208 bar gives 1508. The codes tell a dive without any
    /// transmitter, 0xFFFF, from an unused slot beside used ones, 0xFFFC.
    /// </summary>
    private int TransmitterWord(int index)
    {
        if (index < _transmitters.Length) return (int)(_bar[_transmitters[index]] * PsiPerBar / 2);
        return _transmitters.Length == 0 ? 0xFFFF : 0xFFFC;
    }

    /// <summary>Hundredths of psi per minute at the surface, or the code that says why there is no figure.</summary>
    private int AirConsumption()
    {
        if (_transmitters.Length == 0) return 0xFFFF;
        if (_depth < 1) return 0xFFFA;
        // 15 litres a minute from a 15-litre cylinder are 1 bar, recorded as 1450.
        return _second < SecondsUntilFirstFigures ? 0xFFF9 : (int)(_averageBreathing / _plan.Cylinders[_cylinder].Litres * PsiPerBar * 100);
    }

    /// <summary>
    /// Real figures end at 99, so the codes from 250 up cannot be mistaken for minutes. With 110
    /// bar left and 3 bar used per minute, 60 bar above the reserve last 20 minutes; 5 minutes to
    /// the surface leave 15.
    /// </summary>
    private int GasTimeRemaining()
    {
        if (_transmitters.Length == 0) return 253;
        if (_second < SecondsUntilFirstFigures || _depth < 1) return 250;
        if (_figures.StopDepth > 0) return 252;
        var barPerMinute = _averageBreathing * _plan.Water.Pressure(_depth) / _plan.Cylinders[_cylinder].Litres;
        return (int)Math.Clamp((_bar[_cylinder] - ReserveBar) / barPerMinute - _figures.TimeToSurface, 0, 99);
    }

    private DiveLogFooter Footer(int surfacedAt)
    {
        var footer = ComputerRecord.Footer(_plan, surfacedAt);
        footer.CnsPercent = (int)_oxygen.Percent;
        footer.MaxDiveDepth = _entries.Max(entry => entry.Depth);
        if (_transmitters.Length > 0) footer.AverageSacPSIPerMin = (float)(_plan.Breathing / _plan.Cylinders[_transmitters[0]].Litres * PsiPerBar);

        // A metre of water is about 100 millibar.
        var depths = _entries.Where(entry => entry.RawBytes is null).Select(entry => entry.Depth / _plan.InOwnUnit(1)).ToArray();
        // Events were left out above because their depth of 0 would look like a jump to the
        // surface. Sinking 1.5 m in 10 seconds gives 900 mbar per minute; rising gives negative
        // rates.
        var rates = depths.Zip(depths.Skip(1), (one, next) => (next - one) * 100 / MinutesBetweenSamples).ToArray();
        (footer.MaxDescentMbarPerMinute, footer.MaxAscentMbarPerMinute) = ((int)rates.Max(), (int)-rates.Min());
        // Average throws on an empty sequence, so the samples must show at least one descent and
        // one ascent.
        footer.AverageDescentMbarPerMinute = (int)rates.Where(rate => rate > 0).Average();
        footer.AverageAscentMbarPerMinute = (int)-rates.Where(rate => rate < 0).Average();
        return footer;
    }
}
