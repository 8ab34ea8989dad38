/*
 * Turns the decompression model in a dive's header, and how carefully it was set, into short texts
 * for display. Both methods choose by the model's number, and a positive number that matches no
 * named constant counts as gradient factors in both.
 */
using System.Globalization;

namespace Corvane.Dives;

public static class DecoModelUtil
{
    private static string NotApplicable => LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");

    /// <summary>The name of a decompression model. Dives from other programs often have none: the number is below 0.</summary>
    public static string DecoModelString(int decoModel) => decoModel switch
    {
        < 0 => NotApplicable,
        DiveLogHeader.DECO_MODEL_VPMB => "VPM-B",
        DiveLogHeader.DECO_MODEL_VPMB_GFS => "VPM-B/GFS",
        DiveLogHeader.DECO_MODEL_DCIEM => "DCIEM",
        _ => "GF",
    };

    /// <summary>How carefully the model was set: "+3", "+2/90" or "30/70".</summary>
    public static string GetConservatismString(DiveLog diveLog)
    {
        var header = diveLog.DiveLogHeader;
        // Only values from 1 up get a plus sign: 3 becomes "+3", while 0 and anything below become
        // "0".
        var conservatism = header.VpmbConservatism < 1 ? "0" : "+" + header.VpmbConservatism.ToString(CultureInfo.InvariantCulture);
        // The arm for a setting that isn't told must stay first, or such a dive would show a
        // conservatism like "0". Gradient factors count as missing only when both are 0, so 0 and
        // 85 still give "0/85". A model below 0 also ends in these last two arms.
        return header.DecoModel switch
        {
            DiveLogHeader.DECO_MODEL_VPMB or DiveLogHeader.DECO_MODEL_VPMB_GFS when ToldValues.Setting(diveLog, header.VpmbConservatism) is null => NotApplicable,
            DiveLogHeader.DECO_MODEL_VPMB => conservatism,
            DiveLogHeader.DECO_MODEL_VPMB_GFS => $"{conservatism}/{header.Gfs}",
            DiveLogHeader.DECO_MODEL_DCIEM => NotApplicable,
            _ when header is { GradientFactorLow: 0, GradientFactorHigh: 0 } => NotApplicable,
            _ => $"{header.GradientFactorLow}/{header.GradientFactorHigh}",
        };
    }
}
