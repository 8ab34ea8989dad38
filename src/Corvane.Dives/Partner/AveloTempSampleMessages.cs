/*
 * Maps the codes to localized terms with one switch for each kind of value, because the kinds
 * reserve different numbers: 255 is a code as a gas percentage but a plain reading as a buoyancy
 * or RMV.
 */
namespace Corvane.Dives;

/// <summary>Texts of the codes that take the place of the partner system's values; empty for a value.</summary>
public static class AveloTempSampleMessages
{
    public static string ParseAveloGasPercentMessage(int sensorData) => Text(sensorData switch
    {
        251 => "dive_computer/verbose_tank_size_not_set_up",
        252 => "dive_computer/verbose_na_because_of_deco",
        253 => "dive_computer/concise_na_in_mode",
        254 => "dive_computer/concise_no_comms",
        255 => "dive_computer/concise_not_paired",
        _ => null,
    });

    /// <summary>
    /// Numbers from 32752 to 32765 give the empty text too, though
    /// AveloUtil.BuoyancyValueIsInMessageRange counts them as codes.
    /// </summary>
    public static string ParseAveloBuoyancyMessage(int sensorData) => Text(sensorData switch
    {
        32766 => "dive_computer/concise_no_comms",
        32767 => "dive_computer/concise_wait_for_init",
        _ => null,
    });

    /// <summary>
    /// Takes the recorded number, not the litres per minute: 1550 is a reading of 15.5, and codes
    /// start at 65520, just above AveloUtil's highest RMV.
    /// </summary>
    public static string ParseAveloRMVMessage(int sensorData) => Text(sensorData switch
    {
        >= 65520 and <= 65526 => "dive_computer/not_applicable_abbreviation",
        65527 => "dive_computer/concise_gta_sac_off",
        65528 => "dive_computer/verbose_sac_too_low",
        65529 => "dive_computer/concise_wait_for_init",
        65530 => "dive_computer/verbose_not_diving",
        65531 => "dive_computer/verbose_bad_setup",
        65532 => "dive_computer/concise_not_paired",
        65533 => "dive_computer/concise_na_in_mode",
        65534 => "dive_computer/concise_no_comms",
        65535 => "dive_computer/verbose_ai_is_off",
        _ => null,
    });

    private static string Text(string? term) => term is null ? "" : LocalizeHelper.Get(term);
}
