/*
 * Plots the percentage that ToldValues gives for a sample, unless the sample's code yields a text,
 * which the base class adds as a message instead.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Air left in the partner's system, percent.</summary>
internal sealed class GraphSampleAveloPercentAir : GraphSampleReadings
{
    protected override string MessageOf(DiveLogSample sample) => AveloTempSampleMessages.ParseAveloGasPercentMessage(sample.AveloGasPercentRemaining);

    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told) => sample => told.AveloGasPercentRemaining(sample);
}
