namespace Corvane.Dives;

/// <summary>
/// Texts of the codes that a dive computer records in place of a reading, and that say why there is none.
/// A value that is a reading gives the empty text.
/// </summary>
public static class DiveLogParserLocalizedUtil
{
    private const string NotApplicable = "dive_computer/not_applicable_abbreviation";
    private const int FirstTransmitterCode = 0xFFEF;

    /// <summary>The text of a transmitter's word.</summary>
    public static string ParseTankMessage(int sensorData) => Text(sensorData switch
    {
        0 => "dive_computer/verbose_unavailable_sensor_data",
        >= FirstTransmitterCode and <= 0xFFFB => NotApplicable,
        0xFFFC => "dive_computer/verbose_transmitter_not_paired",
        0xFFFD => "dive_computer/verbose_no_comms_seconds_30",
        0xFFFE => "dive_computer/verbose_no_comms_seconds_90",
        0xFFFF => "dive_computer/verbose_ai_is_off",
        _ => null,
    });

    public static string ParseTankMessage(int wAISensorBattery, int wAISensorPressure) => ParseTankMessage(Word(wAISensorBattery, wAISensorPressure));

    public static string ParseTankMessage_concise(int sensorData) => Text(sensorData switch
    {
        >= FirstTransmitterCode and <= 0xFFFB => NotApplicable,
        0xFFFC => "dive_computer/concise_not_paired",
        0xFFFD or 0xFFFE => "dive_computer/concise_no_comms",
        0xFFFF => "dive_computer/verbose_ai_is_off",
        _ => null,
    });

    public static string ParseTankMessage_concise(int wAISensorBattery, int wAISensorPressure)
        => ParseTankMessage_concise(Word(wAISensorBattery, wAISensorPressure));

    /// <summary>The text of the SAC word as recorded. Ask this first: the code cannot always be told from the SAC itself.</summary>
    public static string ParseSacMessage(int sensorData) => Text(sensorData switch
    {
        >= 0xFFF0 and <= 0xFFF6 => NotApplicable,
        0xFFF7 => "dive_computer/verbose_gtr_sac_off",
        0xFFF8 => "dive_computer/verbose_sac_too_low",
        0xFFF9 => "dive_computer/verbose_waiting_for_initial_data",
        0xFFFA => "dive_computer/verbose_not_diving",
        0xFFFB => "dive_computer/verbose_bad_setup",
        0xFFFC => "dive_computer/verbose_transmitter_not_paired",
        0xFFFD => "dive_computer/verbose_na_in_current_mode",
        0xFFFE => "dive_computer/verbose_no_comms_seconds_90",
        0xFFFF => "dive_computer/verbose_ai_is_off",
        _ => null,
    });

    public static string ParseSacMessage_verbose(float sac) => ParseTankMessage(ReverseEngineerSacMessageCodeInt(sac));

    public static string ParseSacMessage_concise(float sac) => ParseTankMessage_concise(ReverseEngineerSacMessageCodeInt(sac));

    public static string ParseGasTimeMessage(int sensorData) => Text(sensorData switch
    {
        >= 239 and <= 250 => NotApplicable,
        251 => "dive_computer/verbose_tank_size_not_set_up",
        252 => "dive_computer/verbose_na_because_of_deco",
        253 => "dive_computer/verbose_na_in_current_mode",
        254 => "dive_computer/verbose_no_communication",
        255 => "dive_computer/verbose_not_paired",
        _ => null,
    });

    public static string ParseGasTimeMessage_concise(int sensorData) => Text(sensorData switch
    {
        >= 239 and <= 250 => NotApplicable,
        251 => "dive_computer/concise_no_tank_size",
        252 => "dive_computer/concise_na_deco",
        253 => "dive_computer/concise_na_in_mode",
        254 => "dive_computer/concise_no_comms",
        255 => "dive_computer/concise_not_paired",
        _ => null,
    });

    /// <summary>Whether a transmitter's status and pressure are a reading and no code.</summary>
    public static bool AiPressureIsValid(int wAISensorBattery, int wAISensorPressure) => Word(wAISensorBattery, wAISensorPressure) < FirstTransmitterCode;

    public static int ReverseEngineerSacMessageCodeInt(float sacValue) => (int)(sacValue * 100f);

    // The word from which status and pressure were taken.
    private static int Word(int battery, int pressure) => battery + pressure / 2;

    private static string Text(string? term) => term is null ? "" : LocalizeHelper.Get(term);
}
