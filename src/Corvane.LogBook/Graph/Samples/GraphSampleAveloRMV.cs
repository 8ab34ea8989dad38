/*
 * Lets AveloUtil interpret the recorded number as litres and converts them to cubic feet where the
 * volume setting is 1. The base class asks for the value only when MessageOf gives no text, and a
 * null adds no point.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Air breathed with the partner's system, volume per minute.</summary>
internal sealed class GraphSampleAveloRMV : GraphSampleReadings
{
    protected override string MessageOf(DiveLogSample sample) => AveloTempSampleMessages.ParseAveloRMVMessage(sample.AveloRMV);

    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told)
    {
        var inCubicFeet = Settings.VolumeUnit == 1;
        return sample =>
        {
            if (told.AveloRMV(sample) is not { } recorded) return null;
            var litres = AveloUtil.GetInterpretedRMVValue(recorded);
            return inCubicFeet ? UnitConverter.LitersToCuft(litres) : litres;
        };
    }
}
