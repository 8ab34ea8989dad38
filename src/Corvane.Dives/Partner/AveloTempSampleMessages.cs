namespace Corvane.Dives;

/// <summary>Texts of the codes that take the place of the partner system's values; empty for a value.</summary>
public static class AveloTempSampleMessages
{
    public static string ParseAveloGasPercentMessage(int sensorData) => Text(sensorData switch
    {
        251 => "verbose_tank_size_not_set_up",
        252 => "verbose_na_because_of_deco",
        253 => "concise_na_in_mode",
        254 => "concise_no_comms",
        255 => "concise_not_paired",
        _ => null,
    });

    public static string ParseAveloBuoyancyMessage(int sensorData) => Text(sensorData switch
    {
        32766 => "concise_no_comms",
        32767 => "concise_wait_for_init",
        _ => null,
    });

    public static string ParseAveloRMVMessage(int sensorData) => Text(sensorData switch
    {
        >= 65520 and <= 65526 => "not_applicable_abbreviation",
        65527 => "concise_gta_sac_off",
        65528 => "verbose_sac_too_low",
        65529 => "concise_wait_for_init",
        65530 => "verbose_not_diving",
        65531 => "verbose_bad_setup",
        65532 => "concise_not_paired",
        65533 => "concise_na_in_mode",
        65534 => "concise_no_comms",
        65535 => "verbose_ai_is_off",
        _ => null,
    });

    private static string Text(string? key) => key is null ? "" : LocalizeHelper.Get("dive_computer/" + key);
}
