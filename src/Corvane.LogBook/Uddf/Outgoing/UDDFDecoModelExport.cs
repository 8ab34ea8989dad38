/*
 * Turns the deco model in the dive's header into the decomodel element, and gives the profile
 * calculation ids.DecoModel as its reference, so both methods must get the same UddfIds.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The deco model of a dive, and the water that it calculated with.</summary>
internal static class UDDFDecoModelExport
{
    /// <summary>
    /// Only the gradient factor model writes its two factors; both VPM-B values give a vpm with
    /// just an id.
    /// </summary>
    public static uddfDecomodel GetDecoModelForSingleDive(DiveLogHeader header, UddfIds ids) => header.DecoModel switch
    {
        DiveLogHeader.DECO_MODEL_GF
            => new() { buehlmann = [new() { id = ids.DecoModel, gradientfactorhigh = header.GradientFactorHigh, gradientfactorlow = header.GradientFactorLow }] },
        DiveLogHeader.DECO_MODEL_VPMB or DiveLogHeader.DECO_MODEL_VPMB_GFS => new() { vpm = [new() { id = ids.DecoModel }] },
        _ => new(),
    };

    public static tablegeneration GetTableGeneration(DiveLogHeader header, UddfIds ids)
        => new() { calculateprofile = [new() { id = ids.Profile, density = header.Salinity, decomodel = ids.DecoModel }] };
}
