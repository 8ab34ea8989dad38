using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Details;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Partner;

/// <summary>What a dive computer recorded of a dive with the partner's system, in the diver's units.</summary>
public static class AveloFacts
{
    private const int Pounds = 1;
    private const int CubicFeet = 1;

    private static string WeightUnit => UnitFormatter.GetWeightUnitString(Settings.WeightUnit);

    public static IReadOnlyList<DetailSection> Of(DiveLog dive) => [Buoyancy(dive), Gas(dive)];

    private static DetailSection Buoyancy(DiveLog dive)
    {
        var (header, figures) = (dive.DiveLogHeader, dive.InterpretedLogData);
        // Before there is a reading, the highest is below the lowest.
        var isKnown = figures.AveloMinBuoyancy <= figures.AveloMaxBuoyancy;
        return new("dive_details/buoyancy",
        [
            new("dive_details/body_weight", Value(Weight(header.AveloBodyWeight), WeightUnit)),
            new("dive_details/additional_weight", Value(Weight(header.AveloAdditionalWeight), WeightUnit)),
            new("dive_details/suit_buoyancy", Force(header.AveloExposureSuitBuoyancy)),
            new("dive_details/buoyancy_average", isKnown ? Recorded(figures.AveloAverageBuoyancy) : DetailFigures.NoInfo),
            new("dive_details/buoyancy_range", isKnown ? Range(Recorded(figures.AveloMinBuoyancy), Recorded(figures.AveloMaxBuoyancy)) : DetailFigures.NoInfo),
        ]);

        string Recorded(int grams) => Force(AveloUtil.GetAdjustedBuoyancyInKg(grams, dive));
    }

    private static DetailSection Gas(DiveLog dive)
    {
        var figures = dive.InterpretedLogData;
        return new("dive_details/gas",
        [
            new("dive_details/tank_size", Value(Volume(dive.DiveLogHeader.AveloTankSize), UnitFormatter.GetVolumeUnitString(Settings.VolumeUnit))),
            new("dive_details/workload_average", Flow(AveloUtil.GetInterpretedRMVValue(dive.DiveLogFooter.AveloDiveAverageRMV))),
            new("dive_details/workload_range", figures.AveloMaxRMV > 0 ? Range(Flow(figures.AveloMinRMV), Flow(figures.AveloMaxRMV)) : DetailFigures.NoInfo),
            new("dive_details/max_pressure", figures.AveloMaxPressure > 0
                ? Value(UnitConverter.ConvertTankUnits(figures.AveloMaxPressure, Settings.TankUnit), SettingDefinitions.FriendlyTankUnit(Settings.TankUnit))
                : DetailFigures.NoInfo),
        ]);
    }

    private static string Force(float kilograms) => Value(Weight(kilograms), $"{WeightUnit} F");

    private static string Flow(float litres) => Value(Volume(litres), UnitFormatter.GetVolumeFlowUnitString(Settings.VolumeUnit));

    private static float Weight(float kilograms) => Settings.WeightUnit == Pounds ? UnitConverter.KgToPounds(kilograms) : kilograms;

    private static float Volume(float litres) => Settings.VolumeUnit == CubicFeet ? UnitConverter.LitersToCuft(litres) : litres;

    private static string Range(string lowest, string highest) => $"{lowest} - {highest}";

    private static string Value(float number, string unit)
        => $"{ApplyValueColour(UnitConverter.PreciseRound(number, 2).ToString(CultureInfo.CurrentCulture))} {ApplyUnitsColour(unit)}";
}
