using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// The partial pressure of oxygen that a file tells. It holds until the next is told, but not beyond a change between the loop and
/// open circuit: what was true of the one says nothing of the other. On open circuit it changes with the depth, so one that was
/// worked out holds only for its own point.
/// </summary>
internal sealed class OxygenPressures(ReferencedUDDFDiveData dive)
{
    /// <summary>A pressure above it is in pascal and not in bar.</summary>
    private const float HighestInBar = 100;

    private const float PascalsPerBar = 100_000;

    private readonly bool _tellsCircuit = dive.WayPoints.Any(point => point.divemode?.type is not null);

    private bool _isOnLoop;
    private float _pressure;
    private bool _lasts;
    private float _setPoint;

    /// <summary>To be called for all points in order.</summary>
    public void Read(waypointType point)
    {
        if (point.divemode?.type is { } mode && mode is divemodeType.closedcircuit or divemodeType.semiclosedcircuit != _isOnLoop)
            (_isOnLoop, _pressure, _setPoint) = (!_isOnLoop, 0, 0);
        // The sensors are in the loop, and go on measuring when the diver has left it.
        var measured = _isOnLoop || !_tellsCircuit ? GetMean(point.measuredpo2) ?? GetMean(point.ppo2) : null;
        if ((point.calculatedpo2 ?? measured) is { } pressure) (_pressure, _lasts) = (ToBar(pressure), _isOnLoop || measured is not null);
        else if (!_lasts) _pressure = 0;
        if (point.setpo2 is { } setPoint) _setPoint = ToBar(setPoint);
    }

    /// <summary>In bar, 0 when it is unknown. Where nothing was measured in the loop, it has the set point, as far as the depth allows.</summary>
    /// <param name="depth">Metres.</param>
    public float At(float depth)
        => _pressure > 0 || !_isOnLoop ? _pressure : MathF.Min(_setPoint, GasUtil.AbsolutePressureATA(dive.SurfacePressure, depth));

    private static float ToBar(float pressure) => pressure > HighestInBar ? pressure / PascalsPerBar : pressure;

    private static float? GetMean(IReadOnlyList<float> pressures) => pressures.Count == 0 ? null : pressures.Average();
}
