using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Air breathed with the partner's system, volume per minute.</summary>
internal sealed class GraphSampleAveloRMV : GraphSampleReadings
{
    protected override string MessageOf(DiveLogSample sample) => AveloTempSampleMessages.ParseAveloRMVMessage(sample.AveloRMV);

    protected override Func<DiveLogSample, float> ValuesOf(DiveLog diveLog)
    {
        var inCubicFeet = Settings.VolumeUnit == 1;
        return sample =>
        {
            var litres = AveloUtil.GetInterpretedRMVValue(sample.AveloRMV);
            return inCubicFeet ? UnitConverter.LitersToCuft(litres) : litres;
        };
    }
}
