/*
 * Takes the recorded grams from ToldValues, lets AveloUtil adjust them for the dive, and gives
 * kilograms or, where the weight setting is 1, pounds.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Buoyancy of a diver with the partner's system.</summary>
internal sealed class GraphSampleAveloBuoyancy : GraphSampleReadings
{
    /// <summary>
    /// The base class only widens this range, so readings from 1 to 3 give an axis from 0.5 to 3.
    /// </summary>
    protected override (float Min, float Max) Bounds => (0.5f, 0.5f);

    protected override string MessageOf(DiveLogSample sample) => AveloTempSampleMessages.ParseAveloBuoyancyMessage(sample.AveloBuoyancyGrams);

    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told)
    {
        var inPounds = Settings.WeightUnit == 1;
        return sample =>
        {
            if (told.AveloBuoyancyGrams(sample) is not { } grams) return null;
            var kilograms = AveloUtil.GetAdjustedBuoyancyInKg(grams, diveLog);
            return inPounds ? UnitConverter.KgToPounds(kilograms) : kilograms;
        };
    }
}
