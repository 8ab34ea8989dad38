/*
 * Turns one dive into two sections of finished display text, buoyancy first and then gas. Of calls
 * one builder for each; the builders pass figures from the header, footer and interpreted data
 * through small wrappers, which choose the unit label and convert, and all numbers end in Value,
 * which rounds and colours them. Units come from Settings at the time of the call, so after a
 * change of units the sections have to be built again.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Details;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Partner;

/// <summary>What a dive computer recorded of a dive with the partner's system, in the diver's units.</summary>
public static class AveloFacts
{
    /// <summary>
    /// Compared with Settings.WeightUnit; with any other setting the numbers stay in kilograms.
    /// </summary>
    private const int Pounds = 1;
    private const int CubicFeet = 1;

    public static IReadOnlyList<DetailSection> Of(DiveLog dive) => [Buoyancy(dive), Gas(dive)];

    private static DetailSection Buoyancy(DiveLog dive)
    {
        var (header, figures) = (dive.DiveLogHeader, dive.InterpretedLogData);
        // Where no sample had a reading, the highest is below the lowest.
        var isKnown = figures.AveloMinBuoyancy <= figures.AveloMaxBuoyancy;
        return new("dive_details/buoyancy",
        [
            new("dive_details/body_weight", Weight(header.AveloBodyWeight)),
            new("dive_details/additional_weight", Weight(header.AveloAdditionalWeight)),
            new("dive_details/suit_buoyancy", Force(header.AveloExposureSuitBuoyancy)),
            new("dive_details/buoyancy_average", isKnown ? Force(Kilograms(figures.AveloAverageBuoyancy)) : DetailFigures.NoInfo),
            new("dive_details/buoyancy_range", isKnown ? Force(Kilograms(figures.AveloMinBuoyancy), Kilograms(figures.AveloMaxBuoyancy)) : DetailFigures.NoInfo),
        ]);

        // Has to come before Force, which expects kilograms and may turn them into pounds.
        float Kilograms(int grams) => AveloUtil.GetAdjustedBuoyancyInKg(grams, dive);
    }

    private static DetailSection Gas(DiveLog dive)
    {
        // For the workload range and the pressure, a maximum of 0 means that nothing was recorded,
        // so NoInfo stands there instead of a zero.
        var figures = dive.InterpretedLogData;
        return new("dive_details/gas",
        [
            new("dive_details/tank_size", Volume(UnitFormatter.GetVolumeUnitString(Settings.VolumeUnit), dive.DiveLogHeader.AveloTankSize)),
            new("dive_details/workload_average", Flow(AveloUtil.GetInterpretedRMVValue(dive.DiveLogFooter.AveloDiveAverageRMV))),
            new("dive_details/workload_range", figures.AveloMaxRMV > 0 ? Flow(figures.AveloMinRMV, figures.AveloMaxRMV) : DetailFigures.NoInfo),
            new("dive_details/max_pressure", figures.AveloMaxPressure > 0
                ? Value(SettingDefinitions.FriendlyTankUnit(Settings.TankUnit), UnitConverter.ConvertTankUnits(figures.AveloMaxPressure, Settings.TankUnit))
                : DetailFigures.NoInfo),
        ]);
    }

    private static string Weight(float kilograms) => Weight("", kilograms);

    /// <summary>
    /// Puts " F" behind the weight unit, to set a force apart from a mass. One argument gives a
    /// single figure, two give a range.
    /// </summary>
    private static string Force(params float[] kilograms) => Weight(" F", kilograms);

    /// <summary>
    /// Converts before Value rounds, so that rounding happens once: 2 kg becomes 4.409 and shows as
    /// 4.41 in pounds.
    /// </summary>
    private static string Weight(string ofForce, params float[] kilograms) => Value(
        UnitFormatter.GetWeightUnitString(Settings.WeightUnit) + ofForce,
        Settings.WeightUnit == Pounds ? Array.ConvertAll(kilograms, UnitConverter.KgToPounds) : kilograms);

    /// <summary>
    /// A flow scales by the same factor as a volume, so only the label differs.
    /// </summary>
    private static string Flow(params float[] litres) => Volume(UnitFormatter.GetVolumeFlowUnitString(Settings.VolumeUnit), litres);

    private static string Volume(string unit, params float[] litres)
        => Value(unit, Settings.VolumeUnit == CubicFeet ? Array.ConvertAll(litres, UnitConverter.LitersToCuft) : litres);

    /// <summary>One number, or the ends of a range.</summary>
    private static string Value(string unit, params float[] numbers)
    {
        // Uses the diver's culture, so the decimal sign may be a comma.
        var texts = numbers.Select(number => UnitConverter.PreciseRound(number, 2).ToString(CultureInfo.CurrentCulture));
        return $"{ApplyValueColour(string.Join(" - ", texts))} {ApplyUnitsColour(unit)}";
    }
}
