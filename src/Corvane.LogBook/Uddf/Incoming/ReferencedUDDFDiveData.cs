using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The dive of a document, with all that it refers to and what its waypoints tell as a whole.</summary>
internal sealed class ReferencedUDDFDiveData
{
    /// <summary>Gradient factors and oxygen exposures above it are in percent.</summary>
    public const float HighestFraction = 2;

    /// <summary>Metres. What is written as a greater depth of a freedive is a pressure in millibar.</summary>
    private const float DeepestFreedive = 300;

    private const int EvenTo = 10;

    private const float PascalsPerBar = 100_000;

    private readonly bool _hasFractionsOfLimits;
    private readonly bool _hasFractionsOfCns;

    /// <summary>Fails without a dive, and when the dive has no date or no <see cref="informationafterdiveType"/>.</summary>
    public ReferencedUDDFDiveData(uddf document)
    {
        Document = document;
        Dive = document.profiledata.SelectMany(group => group.dive).FirstOrDefault()
            ?? throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_NO_DIVES_IDENTIFIED);
        if (Dive is not { informationbeforedive: { datetime: { } start } before, informationafterdive: { } after })
            throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA);

        (Before, After, Start) = (before, after, start);
        // Up to version 3.2.0 the format has the equipment after the dive.
        before.equipmentused ??= after.equipmentused;
        IsOfOlderInstallation = UDDFFormatHelpers.IsOfOlderInstallation(document);
        WayPoints = InOrder(Dive.samples);
        float[] factors = [.. WayPoints.Select(point => point.gradientfactor?.Value).OfType<float>()];
        _hasFractionsOfLimits = factors.Any(factor => !float.IsInteger(factor)) && factors.Max() <= HighestFraction;
        _hasFractionsOfCns = _hasFractionsOfLimits && !WayPoints.Any(point => point.cns > HighestFraction);
        DiveMode = WayPoints is [{ divemode.type: { } type }, ..] ? type : divemodeType.opencircuit;
        Mode = UDDFDiveModeImporter.GetMode(this);
    }

    public uddf Document { get; }

    public diveType Dive { get; }

    public informationbeforediveType Before { get; }

    public informationafterdiveType After { get; }

    /// <summary>The start as it stands in the document.</summary>
    public DateTime Start { get; }

    /// <summary>The start by the diver's clock.</summary>
    public DateTime ClockTime => UddfDates.ToClockTime(Start, IsOfOlderInstallation);

    /// <summary>Whether this application wrote the document. Its older versions wrote some values differently.</summary>
    public bool IsOfOlderInstallation { get; }

    /// <summary>In the order of their times.</summary>
    public IReadOnlyList<waypointType> WayPoints { get; }

    public equipmentType? Equipment => Document.diver?.owner?.equipment;

    /// <summary>
    /// The dive computer that the dive links to. Some programs write no such links: then a dive with a profile is from the file's only
    /// dive computer.
    /// </summary>
    public equipmentPieceType? diveComputer => UDDFImportLinkMatcher.MatchLinkToReferencedData(Before.equipmentused?.link, Equipment?.divecomputer)
        ?? (Before.equipmentused is not { link.Count: > 0 } && WayPoints.Count > 0 && Equipment is { divecomputer: [var only] } ? only : null);

    /// <summary>The format has its link among those to the equipment used. Some programs write it beside them.</summary>
    public suitType? Suit => UDDFImportLinkMatcher.MatchLinkToReferencedData([.. Before.link, .. Before.equipmentused?.link ?? []], Equipment?.suit);

    public IReadOnlyList<rebreatherType> Rebreathers => UDDFImportLinkMatcher.MatchLinkToReferenceData(Before.equipmentused?.link, Equipment?.rebreather);

    /// <summary>
    /// The site that the dive links to. Older installations may write a link that leads nowhere, but then their file has only this site.
    /// </summary>
    public siteType? Site => UDDFImportLinkMatcher.MatchLinkToReferencedData(Before.link, Document.divesite?.site)
        ?? (IsOfOlderInstallation && Document.divesite is { site: [var only] } ? only : null);

    /// <summary>All gases of the document by their ids, in fractions even where the file has percent.</summary>
    public IReadOnlyDictionary<string, mixType> GasMixes => field ??= Document.gasdefinitions.DistinctBy(mix => mix.id).ToDictionary(mix => mix.id!, ToFractions);

    /// <summary>What was in each tank; none where the file doesn't say.</summary>
    public IReadOnlyList<GasMix?> TankGases => field ??=
        [.. Dive.tankdata.Select(tank => tank.link.Select(link => GasMixes.GetValueOrDefault(link.@ref!)).FirstOrDefault(mix => mix is not null)?.ToGasMix())];

    /// <summary>At the beginning and end of the dive.</summary>
    public IReadOnlyList<TankPressures> TankPressures => field ??= [.. Dive.tankdata.Select(tank => new TankPressures(ToPsi(tank.tankpressurebegin), ToPsi(tank.tankpressureend)))];

    /// <summary>The dive mode of the first waypoint.</summary>
    public divemodeType DiveMode { get; }

    /// <summary>The mode's number in the logs of dive computers.</summary>
    public int Mode { get; }

    /// <summary>Metres: where the diver was when a stop was last called for.</summary>
    public float LastStopDepth => DepthOf(WayPoints.LastOrDefault(point => point.decostop.Count > 0)) ?? 0;

    /// <summary>Percent.</summary>
    public int StartCNS => WayPoints.Select(CnsOf).FirstOrDefault(cns => cns is not null) ?? 0;

    /// <summary>Percent. Older installations leave out a 0, so theirs is that of the last point that has one.</summary>
    public int EndCNS => CnsOf(WayPoints.LastOrDefault(point => point.cns is not null)) ?? 0;

    /// <summary>Millibar, 0 when it is unknown.</summary>
    public float SurfacePressure => (Before.surfacepressure ?? 0) / UnitConverter.PASCALS_PER_MBAR;

    public float GreatestDepth => After.greatestdepth is > 0 and var depth ? depth : WayPoints.Max(DepthOf) ?? 0;

    /// <summary>Seconds.</summary>
    public float Duration => After.diveduration is > 0 and var seconds ? seconds : WayPoints.Max(point => point.divetime) ?? 0;

    /// <summary>−1 when the points are too few to tell, or their intervals differ.</summary>
    public int SampleRateMs
    {
        get
        {
            if (WayPoints.Count < 3) return WayPoints.Count == 0 ? 0 : -1;
            var interval = IntervalBefore(1);
            // The last interval may be cut short by the end of the dive.
            for (var i = 2; i < WayPoints.Count - 1; i++)
                if (MathF.Abs(IntervalBefore(i) - interval) * EvenTo >= 1) return -1;
            return (int)MathF.Round(interval * 1000);
        }
    }

    /// <summary>The depth in metres. For freedives, older installations write pressures in its place.</summary>
    public float? DepthOf(waypointType? point)
    {
        if (point?.depth is not (> DeepestFreedive and var pressure) || !IsOfOlderInstallation || Mode != DiveLogModeUtils.MODE_FREEDIVE) return point?.depth;
        var surface = GasUtil.SurfacePressureOrUsual(SurfacePressure);
        var density = GasUtil.SalinityOrUsual(UDDFDiveLogHeaderImporter.GetSalinity(this));
        return MathF.Max(UnitConverter.Convert_pressure_mBars_to_depth_m_f(pressure, surface, density), 0);
    }

    /// <summary>Percent; none where the point doesn't tell it.</summary>
    public int? GradientFactorOf(waypointType point) => ToPercent(point.gradientfactor?.Value, _hasFractionsOfLimits);

    /// <summary>Percent; none where the point doesn't tell it. This application leaves out a 0.</summary>
    public int? CnsOf(waypointType? point) => ToPercent(point?.cns, _hasFractionsOfCns) ?? (point is not null && IsOfOlderInstallation ? 0 : null);

    /// <summary>As exactly as a typed pressure: 200 bar must not become 199.95.</summary>
    private static string ToPsi(float? pascal) => pascal is null || UnitConverter.PascalToPsi(pascal.Value) <= 0
        ? ""
        : UnitConverter.BarToPsi(pascal.Value / PascalsPerBar).ToString(CultureInfo.InvariantCulture);

    private static int? ToPercent(float? value, bool isFraction) => isFraction ? value?.ToIntPercent() : (int?)value;

    /// <summary>No part of a gas is more than the whole: such a number shows that all of them are in percent.</summary>
    private static mixType ToFractions(mixType mix) => mix is { o2: > 1 } or { n2: > 1 } or { he: > 1 }
        ? new() { id = mix.id, name = mix.name, o2 = mix.o2 / 100, n2 = mix.n2 / 100, he = mix.he / 100 }
        : mix;

    /// <summary>Sorts the points by time. One without a time stays behind the one before it.</summary>
    private static IReadOnlyList<waypointType> InOrder(IReadOnlyList<waypointType> points)
    {
        var (time, isInOrder) = (0f, true);
        foreach (var point in points)
        {
            isInOrder &= !(point.divetime < time);
            time = point.divetime ?? time;
        }

        if (isInOrder) return points;
        time = 0;
        var timed = points.Select(point => (Time: time = point.divetime ?? time, Point: point)).ToArray();
        return [.. timed.OrderBy(point => point.Time).Select(point => point.Point)];
    }

    private float IntervalBefore(int index) => (WayPoints[index].divetime - WayPoints[index - 1].divetime) ?? 0;
}
