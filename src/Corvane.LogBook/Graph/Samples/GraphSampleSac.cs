/*
 * Converts the sample's SAC to the diver's tank unit; the base class asks for it only when
 * MessageOf finds no text for sac_data.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Air consumption at the surface, pressure per minute.</summary>
internal sealed class GraphSampleSac : GraphSampleReadings
{
    protected override string MessageOf(DiveLogSample sample) => DiveLogParserLocalizedUtil.ParseSacMessage(sample.sac_data);

    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told)
    {
        var unit = Settings.TankUnit;
        return sample => UnitConverter.ConvertTankUnits(sample.SAC, unit);
    }
}
