/*
 * Describes the columns of one sample row, which DiveLogMapping fills through WholeSample. RowMap
 * ties a column to a member of the sample by its mark or, failing that, by its own name, and
 * copies the value without scaling, converting only its type. A name or mark that fits no member
 * is skipped without an error and the column keeps its default, so a rename on either side can
 * drop a value unnoticed.
 */
namespace Corvane.LogBook.Store;

/// <summary>
/// A sample of a dive that is kept in <see cref="dive_logs"/>. A column holds the sample's member of its name, upper or
/// lower case, unless a mark names another.
/// </summary>
internal class dive_log_records
{
    [PrimaryKey, AutoIncrement] public int id { get; set; }
    /// <summary>
    /// The diveId of the summary row, set by ToWholeRows before the copy. It joins a sample to its
    /// dive.
    /// </summary>
    public string? diveLogId { get; set; }
    [From("Time")] public int currentTime { get; set; }
    [From("Depth")] public float currentDepth { get; set; }
    [From("NextStopDepth")] public int firstStopDepth { get; set; }
    [From("TimeToSurface")] public int ttsMins { get; set; }
    public float averagePPO2 { get; set; }
    /// <summary>
    /// Copied as it is from CurrentGasO2Percent, so a 32 there is 32 here and not 0.32.
    /// </summary>
    [From("CurrentGasO2Percent")] public float fractionO2 { get; set; }
    [From("CurrentGasHePercent")] public float fractionHe { get; set; }
    [From("NextStopTime")] public int firstStopTime { get; set; }
    [From("CurrentNoDecoLimit")] public int currentNdl { get; set; }
    public int systemByte { get; set; }
    [From("CircuitMode")] public int currentCircuitSetting { get; set; }
    [From("CcrMode")] public int currentCcrMode { get; set; }
    [From("WaterTemperature")] public int waterTemp { get; set; }
    public int errorAcks { get; set; }
    public int errorFlags { get; set; }
    public int gasSwitchNeeded { get; set; }
    public int externalPPO2 { get; set; }
    public int setPointType { get; set; }
    public int circuitSwitchType { get; set; }
    public int sensor1Millivolts { get; set; }
    public int sensor2Millivolts { get; set; }
    public int sensor3Millivolts { get; set; }
    public float batteryVoltage { get; set; }
    public int backlightCurrent { get; set; }
    /// <summary>
    /// No step multiplies by 100 here, unlike for the set points in dive_logs.
    /// </summary>
    public int currentPPO2SetPoint { get; set; }
    public int lightLevelReading { get; set; }
    [From("CentralNervousSystemPercentage")] public int CNSPercent { get; set; }
    public int decoCeiling { get; set; }
    public int gf99 { get; set; }
    public float safeAscentDepth { get; set; }
    public int atPlusFive { get; set; }
    [From("WAISensor0Battery")] public int aiSensor0_BatteryLevel { get; set; }
    [From("WAISensor0Pressure")] public int aiSensor0_PressurePSI { get; set; }
    [From("WAISensor1Battery")] public int aiSensor1_BatteryLevel { get; set; }
    [From("WAISensor1Pressure")] public int aiSensor1_PressurePSI { get; set; }
    [From("WAISensor2Battery")] public int aiSensor2_BatteryLevel { get; set; }
    [From("WAISensor2Pressure")] public int aiSensor2_PressurePSI { get; set; }
    [From("WAISensor3Battery")] public int aiSensor3_BatteryLevel { get; set; }
    [From("WAISensor3Pressure")] public int aiSensor3_PressurePSI { get; set; }
    [From("WAISensorGasTimeRemaining")] public int gasTime { get; set; }
    /// <summary>
    /// Takes the sample's SAC, in spite of its name.
    /// </summary>
    [From("SAC")] public float RespiratoryMinuteVolume { get; set; }
    public float ascentRate { get; set; }
    public int BatteryPercentRemaining { get; set; }
    public int HpDilPressure { get; set; }
    public int HpO2Pressure { get; set; }
    /// <summary>
    /// MeanInterval counts only samples where this is null, so one with raw bytes does not shorten
    /// the mean interval.
    /// </summary>
    public byte[]? RawBytes { get; set; }
}
