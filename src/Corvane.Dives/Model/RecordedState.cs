/*
 * Carries the settings and state noted at either end of a dive as one set of plain properties,
 * which a derived type fills and extends. Unlike the setters of DiveLogSample that narrow their
 * values, these store what they are given without clamping, converting or checking it, so whoever
 * fills them must already have the units named here. The properties don't depend on each other and
 * may be set in any order. Only OcGases and CcGases combine some of them, reading the gas slots at
 * the moment of the call. A property that was never set reads as 0, false, empty text or an empty
 * list, so 0 alone doesn't prove that a zero was recorded.
 */
namespace Corvane.Dives;

/// <summary>What a dive computer writes about itself both when a dive begins and when it ends.</summary>
public abstract class RecordedState
{
    public int DiveNumber { get; set; }
    /// <summary>
    /// DiveLogSample.ReadRecord gets the version as an argument of its own and doesn't look at the
    /// header's, so changing this value alone doesn't change how a sample is decoded.
    /// </summary>
    public int LogVersion { get; set; }
    /// <summary>
    /// LogDataUtil.IsLogSyncable decides by a header's mode whether a dive goes to the cloud: 7 and
    /// 36 do, while 8 to 35 stay local unless the number is MODE_AVELO.
    /// </summary>
    public int Mode { get; set; }
    public int OCRecSubMode { get; set; }

    /// <summary>Seconds since 1970 on the dive computer's own clock.</summary>
    public uint Timestamp { get; set; }

    /// <summary>Minutes at the surface before the dive.</summary>
    public int SurfaceTime { get; set; }

    /// <summary>Atmospheric pressure in millibar.</summary>
    public int SurfacePressure { get; set; }

    /// <summary>Water density in kg/m³.</summary>
    public int Salinity { get; set; }

    public int TempUnitSystem { get; set; }
    /// <summary>
    /// In a header of log version 11, OEM_IQSUB together with AI_MODE_NOT_USED makes the sample
    /// reader take the transmitters' words as high pressures of diluent and oxygen. For versions 12
    /// and 13 AI_Mode alone decides that.
    /// </summary>
    public int Oem { get; set; }
    public int Language { get; set; }
    public int TotalOnTimeInSeconds { get; set; }

    /// <summary>
    /// From log version 13 on, DECO_MODEL_DCIEM in the header changes the meaning of two sample
    /// bytes: 12 and 25 then give a safe ascent depth of 12 - 0.25 = 11.75, instead of a ceiling of
    /// 12 and a GF99 of 25. A wrong value here therefore spoils the profile too.
    /// </summary>
    public int DecoModel { get; set; }
    public int GradientFactorLow { get; set; }
    public int GradientFactorHigh { get; set; }
    public int VpmbConservatism { get; set; }
    public int Gfs { get; set; }
    public int O2DecoMode { get; set; }
    /// <summary>
    /// Kept as given, whereas a sample's CentralNervousSystemPercentage stops at 255: 300 stays 300
    /// here and becomes 255 there.
    /// </summary>
    public int CnsPercent { get; set; }
    public int LastStopDepth { get; set; }
    public bool DecoViolatedDisplayed { get; set; }

    /// <summary>Seconds at the surface after which the dive counts as over.</summary>
    public int EndDiveDelay { get; set; }

    /// <summary>Volts in steps of 0.1.</summary>
    public float InternalBatteryVoltage { get; set; }

    /// <summary>Volts in steps of 0.01.</summary>
    public float InternalBatteryVoltage_d100 { get; set; }

    public bool BatteryGuageAvailable { get; set; }
    public int BatteryPercentage { get; set; }
    public int BatteryType { get; set; }
    public int BatterySetting { get; set; }
    public int BatteryWarningLevel { get; set; }
    public int BatteryCriticalLevel { get; set; }

    // Gases in percent. One with less than 1 % oxygen and no helium is not in use.
    public int OcGas0O2Percent { get; set; }
    /// <summary>
    /// The digit in the name is the slot's index in OcGases, which pairs it with the helium of the
    /// same digit: 18 here and 45 in OcGas1HePercent become the mix at index 1.
    /// </summary>
    public int OcGas1O2Percent { get; set; }
    public int OcGas2O2Percent { get; set; }
    public int OcGas3O2Percent { get; set; }
    public int OcGas4O2Percent { get; set; }
    public int OcGas0HePercent { get; set; }
    public int OcGas1HePercent { get; set; }
    public int OcGas2HePercent { get; set; }
    public int OcGas3HePercent { get; set; }
    public int OcGas4HePercent { get; set; }
    /// <summary>
    /// CcGases pairs these in the same way. A slot left at 0 and 0 stays in the list as an unused
    /// gas, so callers have to skip it themselves.
    /// </summary>
    public int CcGas0O2Percent { get; set; }
    public int CcGas1O2Percent { get; set; }
    public int CcGas2O2Percent { get; set; }
    public int CcGas3O2Percent { get; set; }
    public int CcGas4O2Percent { get; set; }
    public int CcGas0HePercent { get; set; }
    public int CcGas1HePercent { get; set; }
    public int CcGas2HePercent { get; set; }
    public int CcGas3HePercent { get; set; }
    public int CcGas4HePercent { get; set; }
    public int GasState { get; set; }

    // Oxygen partial pressures in bar.
    public double LowPPO2Setpoint { get; set; }
    /// <summary>
    /// A fraction of a bar, while a sample's CurrentPPO2SetPoint is a whole number from 0 to 255;
    /// don't compare the two as they stand.
    /// </summary>
    public double HighPPO2Setpoint { get; set; }
    public double OcMinimumPPO2 { get; set; }
    public double OcMaximumPPO2 { get; set; }
    public double OcDecoPPO2 { get; set; }
    public double CcMinimumPPO2 { get; set; }
    public double CcMaximumPPO2 { get; set; }
    public int SwitchUpSetting { get; set; }
    public int SwitchUpDepth { get; set; }
    public int SwitchDownSetting { get; set; }
    public int SwitchDownDepth { get; set; }
    public bool SolenoidDepthCompensation { get; set; }

    public int O2SensorMode { get; set; }
    public int SensorDisplay { get; set; }
    public bool O2Sensor1Status { get; set; }
    public bool O2Sensor2Status { get; set; }
    public bool O2Sensor3Status { get; set; }
    public bool Sensor1Calibrated { get; set; }
    public bool Sensor2Calibrated { get; set; }
    public bool Sensor3Calibrated { get; set; }
    public int Sensor1CalibrationValue { get; set; }
    public int Sensor2CalibrationValue { get; set; }
    public int Sensor3CalibrationValue { get; set; }
    public double Sensor1ADCOffset { get; set; }
    public double Sensor2ADCOffset { get; set; }
    public double Sensor3ADCOffset { get; set; }

    public int Co2TempEnabled { get; set; }
    public int Co2TempWarmupFlags { get; set; }
    public int Co2TempReadyFlags { get; set; }
    public int Co2TempScrubberState { get; set; }
    public int Co2TempCurrentRct { get; set; }
    public int Co2TempCurrentRst { get; set; }
    public int Co2TempMinimumRct { get; set; }
    public int Co2TempMinimumRctDiveMinutes { get; set; }
    public int Co2TempMinimumRst { get; set; }
    public int Co2TempMinimumRstDiveMinutes { get; set; }
    public int Co2TempGender { get; set; }
    public int Co2TempWeight { get; set; }
    public int TotalStackTimeInSeconds { get; set; }
    public int RemainingStackTimeInSeconds { get; set; }

    // Air integration. Serial numbers are six upper-case hexadecimal digits, names two characters.
    public int AI_Mode { get; set; }
    public int AI_Unit { get; set; }
    public int GTR_Mode { get; set; }
    public int SideMountSwitchPressure { get; set; }
    /// <summary>
    /// Transmitters count from 1 here but from 0 in DiveLogSample.Transmitter, so the readings of
    /// T3 are at index 2.
    /// </summary>
    public string AI_T1_SerialNumber { get; set; } = "";
    public int AI_T1_TankSize { get; set; }
    public int AI_T1_MaxPressure { get; set; }
    public int AI_T1_ReservePressure { get; set; }
    public bool AI_T1_On { get; set; }
    public string AI_T1_Name { get; set; } = "";
    public string AI_T2_SerialNumber { get; set; } = "";
    public int AI_T2_TankSize { get; set; }
    public int AI_T2_MaxPressure { get; set; }
    public int AI_T2_ReservePressure { get; set; }
    public bool AI_T2_On { get; set; }
    public string AI_T2_Name { get; set; } = "";
    /// <summary>
    /// Transmitters 3 and 4 have no tank size, so a volume of gas can't be worked out for them from
    /// these properties alone.
    /// </summary>
    public string AI_T3_SerialNumber { get; set; } = "";
    public int AI_T3_MaxPressure { get; set; }
    public int AI_T3_ReservePressure { get; set; }
    public bool AI_T3_On { get; set; }
    public string AI_T3_Name { get; set; } = "";
    public string AI_T4_SerialNumber { get; set; } = "";
    public int AI_T4_MaxPressure { get; set; }
    public int AI_T4_ReservePressure { get; set; }
    public bool AI_T4_On { get; set; }
    public string AI_T4_Name { get; set; } = "";

    public int DepthAlertEnabled { get; set; }
    public float DepthAlertValue { get; set; }
    /// <summary>
    /// Nothing ties a switch to its value, so a value may be present while the alert is off; read
    /// both. The limit is in minutes but a sample's TimeSinceStartInSeconds is not: 40 here
    /// corresponds to 2400 there.
    /// </summary>
    public int TimeAlertEnabled { get; set; }
    public int TimeAlertValueInMinutes { get; set; }
    public int LowNdlAlertEnabled { get; set; }
    public int LowNdlAlertValueInMinutes { get; set; }

    public int ClockFormat { get; set; }
    public int TitleColor { get; set; }
    public bool ShowOCOnlyPPO2 { get; set; }
    public int HSI_Trim_Location { get; set; }
    public int ExtendedDiveSampleIndicator { get; set; }

    // The dive computers' logs carry no error flags; only records of older installations fill these lists.
    public int CurrentEventLogNumber { get; set; }
    /// <summary>
    /// Empty rather than null by default, so a loop needs no check, but access by index must look
    /// at Count first.
    /// </summary>
    public IReadOnlyList<bool> ErrorFlags0 { get; set; } = [];
    public IReadOnlyList<bool> ErrorFlags1 { get; set; } = [];
    public IReadOnlyList<bool> ErrorFlags2 { get; set; } = [];
    public IReadOnlyList<bool> ErrorFlags3 { get; set; } = [];
    /// <summary>
    /// Nothing makes this list as long as ErrorFlags0, so check both counts before matching them by
    /// index.
    /// </summary>
    public IReadOnlyList<bool> ErrorAcks0 { get; set; } = [];
    public IReadOnlyList<bool> ErrorAcks1 { get; set; } = [];
    public IReadOnlyList<bool> ErrorAcks2 { get; set; } = [];
    public IReadOnlyList<bool> ErrorAcks3 { get; set; } = [];

    public float AveloTankSize { get; set; }
    public int AveloUnits { get; set; }
    public float AveloBodyWeight { get; set; }
    public float AveloAdditionalWeight { get; set; }
    public float AveloExposureSuitBuoyancy { get; set; }
    public int AveloTidalVolume { get; set; }
    public int AveloUserBuoyancyOffset { get; set; }
    /// <summary>
    /// Taken from the record, not worked out from the samples; DiveLogInterpretedLogData has only
    /// the lowest and highest RMV.
    /// </summary>
    public int AveloDiveAverageRMV { get; set; }

    public int GnssBuildType { get; set; }
    public int GnssStatus { get; set; }
    public int LastGnssUpdateTimestamp { get; set; }
    /// <summary>
    /// Latitude and longitude both start at 0, which is also a real position, so a pair of zeros
    /// doesn't show by itself whether a position was recorded.
    /// </summary>
    public float GnssLatitude { get; set; }
    public float GnssLongitude { get; set; }

    /// <summary>The five slots of the open-circuit gas table, empty ones too.</summary>
    public IReadOnlyList<GasMix> OcGases() =>
    [
        new(OcGas0O2Percent, OcGas0HePercent),
        new(OcGas1O2Percent, OcGas1HePercent),
        new(OcGas2O2Percent, OcGas2HePercent),
        new(OcGas3O2Percent, OcGas3HePercent),
        new(OcGas4O2Percent, OcGas4HePercent),
    ];

    /// <summary>The five slots of the closed-circuit gas table, empty ones too.</summary>
    public IReadOnlyList<GasMix> CcGases() =>
    [
        new(CcGas0O2Percent, CcGas0HePercent),
        new(CcGas1O2Percent, CcGas1HePercent),
        new(CcGas2O2Percent, CcGas2HePercent),
        new(CcGas3O2Percent, CcGas3HePercent),
        new(CcGas4O2Percent, CcGas4HePercent),
    ];
}
