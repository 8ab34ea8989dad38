using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>Values as the maker's files write them, whatever the diver's language.</summary>
internal static class ExportedText
{
    public static string Hexadecimal(uint number) => number.ToString("X", CultureInfo.InvariantCulture);

    public static string DateAndTime(DateTime date) => date.ToString("M/d/yyyy h:mm:ss tt", CultureInfo.InvariantCulture);

    /// <summary>A sample's depth in the dive's own unit. Samples of freedives have a pressure in its place.</summary>
    public static float DepthOf(DiveLog dive, DiveLogSample sample) => DiveLogDepthUtil.SamplesArePressures(dive.DiveLogHeader)
        ? UnitConverter.ConvertDepth(DiveLogDepthUtil.GetDepthInMetres(sample, dive.DiveLogHeader), DiveLogHeader.DEPTH_UNITS_METRIC, dive.DiveLogHeader.DepthUnitSystem)
        : sample.Depth;
}
