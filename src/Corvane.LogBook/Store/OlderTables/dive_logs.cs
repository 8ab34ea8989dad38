/*
 * Holds a dive as one flat row between the older tables or their JSON and the nested DiveLog.
 * RowMap goes through these properties once for the mapping and compiles both directions from
 * their names and marks, so a rename changes what is carried, and a name that leads to no member
 * is skipped without an error. Fill then sets the columns that need more than a copy, and
 * ToDiveLog completes the dive after reading. Where two columns lead to one member both are
 * written, but only the first in order is read.
 */
namespace Corvane.LogBook.Store;

/// <summary>
/// A dive in one row: what the dive computer wrote when the dive began, when it ended and in its final record. Older
/// installations keep their dives so. Names, order and types are those of their files and of the JSON made from them.
/// </summary>
/// <remarks>
/// A column that begins with "Header" or "start" holds the header's member of the rest of its name, one with "Footer" or
/// "end" the footer's, unless a mark names another. <see cref="DiveLogMapping"/> knows the few that hold something else.
/// </remarks>
internal class dive_logs
{
    /// <summary>
    /// Has neither prefix nor mark, so the mapping leaves it at 0 in a new row. The key is diveId.
    /// </summary>
    public int id { get; set; }
    /// <summary>
    /// Comes from DiveLogSerialNumberUtil.GetDiveID, as does the diveLogId of the samples that
    /// ToWholeRows makes. OldDives.Find lists the dives by it.
    /// </summary>
    [PrimaryKey] public string diveId { get; set; } = "";
    /// <summary>
    /// An ordinary text column in spite of its name, filled from
    /// DiveLogSerialNumberUtil.GetPrimaryKey.
    /// </summary>
    public string? PrimaryKey { get; set; }
    [Header("DiveAutoIncValue")] public int DiveAutoInc { get; set; }
    [Header("DiveNumber")] public int number { get; set; }
    /// <summary>
    /// Writing takes the footer's value. Reading gives gfMin and gfMax to the header too, which has
    /// no columns of its own for them.
    /// </summary>
    [Footer("GradientFactorLow")] public int gfMin { get; set; }
    [Footer("GradientFactorHigh")] public int gfMax { get; set; }
    /// <summary>
    /// Shares the header's SurfaceTime with HeaderSurfaceTime. This one stands first, so reading
    /// takes it even when it is 0 and the other is not.
    /// </summary>
    [Header("SurfaceTime")] public int surfaceMins { get; set; }
    /// <summary>
    /// Holds the number of a unit, not a yes or no. On reading it also becomes the unit of the
    /// samples, except for freedives, and it decides the unit of temperatures when
    /// FooterTempUnitSystem names none.
    /// </summary>
    [Header("DepthUnitSystem")] public int imperialUnits { get; set; }
    [Header("InternalBatteryVoltage")] public float startBatteryVoltage { get; set; }
    [Header("CnsPercent")] public int startCNS { get; set; }
    /// <summary>
    /// The digits of the header's timestamp, not a formatted date: 86400 is stored as the text
    /// 86400. The time read back comes from startTimestamp.
    /// </summary>
    public string? startDate { get; set; }
    /// <summary>
    /// Leads to the same member as HeaderO2SensorMode and is read in its place, because it stands
    /// first. The footer has such a pair too, with endO2SensorStatus first.
    /// </summary>
    [Header("O2SensorMode")] public int startO2SensorStatus { get; set; }
    /// <summary>
    /// Set points are kept in hundredths, 1.25 as 125. Fill multiplies and ToDiveLog divides,
    /// because a plain conversion to int would turn 1.25 into 1.
    /// </summary>
    public int startLowSetPoint { get; set; }
    public int startHighSetPoint { get; set; }
    [Header("FirmwareVersion")] public int computerFirmware { get; set; }
    /// <summary>
    /// The whole part of the greatest depth, 18.7 as 18. Reading falls back to it only when
    /// maxDepthFloat is not above 0.
    /// </summary>
    public int maxDepth { get; set; }
    [Footer("MaxDiveDepth")] public float maxDepthFloat { get; set; }
    /// <summary>
    /// Fill puts the end of the dive here, as the footer's timestamp, and ToDiveLog does not read
    /// it. The length of the dive is in FooterDiveTimeInSeconds.
    /// </summary>
    public int maxTime { get; set; }
    public int errorHistory { get; set; }
    [Footer("InternalBatteryVoltage")] public float endBatteryVoltage { get; set; }
    [Footer("CnsPercent")] public int endCNS { get; set; }
    public string? endDate { get; set; }
    [Footer("O2SensorMode")] public int endO2SensorStatus { get; set; }
    public int endLowSetPoint { get; set; }
    public int endHighSetPoint { get; set; }
    /// <summary>
    /// Read only when startComputerSerialNumber is 0 or less. The serial number is cast to int on
    /// writing and to uint on reading, so one beyond the range of int can stand here as a negative
    /// number.
    /// </summary>
    public int computerSerial { get; set; }
    /// <summary>
    /// Helps to tell whether the product is known: if this and product are both 0 or less,
    /// ToDiveLog sets FinalLog.UNKNOWN_PRODUCT. With a version above 0, a product of 0 stays 0.
    /// </summary>
    [Final("SoftwareVersion")] public int computerSoftwareVersion { get; set; }
    [Final("ComputerModel")] public int computerModel { get; set; }
    /// <summary>
    /// Fill sets this, startLogVersion and endLogVersion to the one number that the resolver gives.
    /// For one product, a number below 10 also changes how GetPreferedSerialNumber reads the serial
    /// number.
    /// </summary>
    [Final("LogVersion")] public int logVersion { get; set; }
    public int dbVersion { get; set; }
    public int startTimestamp { get; set; }
    /// <summary>
    /// The rest of the name, TimeStamp, still finds the footer's Timestamp, because RowMap looks a
    /// second time without regard to case.
    /// </summary>
    public int endTimeStamp { get; set; }
    /// <summary>
    /// One column serves both ends of the dive, as does sensorDisplay: writing takes the header's
    /// value, and reading gives it to header and footer alike.
    /// </summary>
    [Header("DecoModel")] public int decoModel { get; set; }
    [Header("VpmbConservatism")] public int vpmbConservatism { get; set; }
    public int startSurfacePressure { get; set; }
    /// <summary>
    /// Stands before FooterSurfacePressure, which leads to the same member, so this is the one that
    /// is read.
    /// </summary>
    public int endSurfacePressure { get; set; }
    [Header("SensorDisplay")] public int sensorDisplay { get; set; }
    [Final("Product")] public int product { get; set; }
    [Final("Features")] public int features { get; set; }
    public int startGFS { get; set; }
    /// <summary>
    /// A flag column can belong to a member that is a number. Then only 1 is written as true, and
    /// reading gives back 1 or 0, so a 2 would come back as 0.
    /// </summary>
    public bool startsensor1Calibrated { get; set; }
    public bool startSensor2Calibrated { get; set; }
    public bool startSensor3Calibrated { get; set; }
    public int startsensor1CalibrationValue { get; set; }
    public int startsensor2CalibrationValue { get; set; }
    public int startsensor3CalibrationValue { get; set; }
    public float startsensor1ADCOffset { get; set; }
    public float startsensor2ADCOffset { get; set; }
    public float startsensor3ADCOffset { get; set; }
    public int startO2DecoMode { get; set; }
    /// <summary>
    /// Needs its mark because the rest of the name, O2TempGender, lacks the C of the member's name.
    /// The same goes for the weight and for the footer's two columns.
    /// </summary>
    [Header("Co2TempGender")] public bool startO2TempGender { get; set; }
    [Header("Co2TempWeight")] public int startO2TempWeight { get; set; }
    /// <summary>
    /// The spelling belongs to the column and to the member's name that RowMap derives from it, so
    /// changing it here would change both.
    /// </summary>
    public bool startBatteryGuageAvailable { get; set; }
    public int startBatteryPercentage { get; set; }
    public int startBatteryType { get; set; }
    public int startBatterySetting { get; set; }
    public int startBatteryWarningLevel { get; set; }
    public int startBatteryCriticalLevel { get; set; }
    public int startHSI_Trim_Location { get; set; }
    public int startLogVersion { get; set; }
    public bool endsensor1Calibrated { get; set; }
    public bool endsensor2Calibrated { get; set; }
    public bool endsensor3Calibrated { get; set; }
    public int endsensor1CalibrationValue { get; set; }
    public int endsensor2CalibrationValue { get; set; }
    public int endsensor3CalibrationValue { get; set; }
    public float endsensor1ADCOffset { get; set; }
    public float endsensor2ADCOffset { get; set; }
    public float endsensor3ADCOffset { get; set; }
    public int endO2DecoMode { get; set; }
    [Footer("Co2TempGender")] public bool endO2TempGender { get; set; }
    [Footer("Co2TempWeight")] public int endO2TempWeight { get; set; }
    public bool endBatteryGuageAvailable { get; set; }
    public int endBatteryPercentage { get; set; }
    public int endBatteryType { get; set; }
    public int endBatterySetting { get; set; }
    public int endBatteryWarningLevel { get; set; }
    public int endBatteryCriticalLevel { get; set; }
    public int endHSI_Trim_Location { get; set; }
    public int endLogVersion { get; set; }
    [Footer("MaxDescentMbarPerMinute")] public float maxDescentRateMbarPerMinute { get; set; }
    [Footer("MaxAscentMbarPerMinute")] public float maxAscentRateMbarPerMinute { get; set; }
    [Footer("AverageDescentMbarPerMinute")] public float avgDescentRateMbarPerMinute { get; set; }
    [Footer("AverageAscentMbarPerMinute")] public float avgAscentRateMbarPerMinute { get; set; }
    /// <summary>
    /// As a long it has room for the whole range of uint. Above 0 it takes precedence over
    /// computerSerial, and it goes through ReverseSerial only for one product's older log versions.
    /// </summary>
    public long startComputerSerialNumber { get; set; }
    [Header("TimeZoneOffsetInMinutes")] public int timeZoneOffsetInMinutes { get; set; }
    [Header("DayLightSavings")] public bool daylightSavings { get; set; }
    public int HeaderSurfaceTime { get; set; }
    public bool HeaderO2Sensor1Status { get; set; }
    public bool HeaderO2Sensor2Status { get; set; }
    public bool HeaderO2Sensor3Status { get; set; }
    /// <summary>
    /// Gases are numbered from 0 to 4. The number is part of the member's name, so another gas
    /// would need a member as well as a column.
    /// </summary>
    public int HeaderOcGas0O2Percent { get; set; }
    public int HeaderOcGas1O2Percent { get; set; }
    public int HeaderOcGas2O2Percent { get; set; }
    public int HeaderOcGas3O2Percent { get; set; }
    public int HeaderOcGas4O2Percent { get; set; }
    public int HeaderOcGas0HePercent { get; set; }
    public int HeaderOcGas1HePercent { get; set; }
    public int HeaderOcGas2HePercent { get; set; }
    public int HeaderOcGas3HePercent { get; set; }
    public int HeaderOcGas4HePercent { get; set; }
    public int HeaderCcGas0O2Percent { get; set; }
    public int HeaderCcGas1O2Percent { get; set; }
    public int HeaderCcGas2O2Percent { get; set; }
    public int HeaderCcGas3O2Percent { get; set; }
    public int HeaderCcGas4O2Percent { get; set; }
    public int HeaderCcGas0HePercent { get; set; }
    public int HeaderCcGas1HePercent { get; set; }
    public int HeaderCcGas2HePercent { get; set; }
    public int HeaderCcGas3HePercent { get; set; }
    public int HeaderCcGas4HePercent { get; set; }
    public int HeaderSwitchUpSetting { get; set; }
    public int HeaderSwitchUpDepth { get; set; }
    public int HeaderSwitchDownSetting { get; set; }
    public int HeaderSwitchDownDepth { get; set; }
    public int HeaderO2SensorMode { get; set; }
    /// <summary>
    /// Where the member is a list of flags, FlagText turns it into text. A missing list is stored
    /// as null but read back as an empty one, because RowMap first puts an empty text in place of
    /// null.
    /// </summary>
    public string? HeaderErrorFlags0 { get; set; }
    public string? HeaderErrorFlags1 { get; set; }
    public string? HeaderErrorFlags2 { get; set; }
    public string? HeaderErrorFlags3 { get; set; }
    public string? HeaderErrorAcks0 { get; set; }
    public string? HeaderErrorAcks1 { get; set; }
    public string? HeaderErrorAcks2 { get; set; }
    public string? HeaderErrorAcks3 { get; set; }
    public int HeaderCurrentEventLogNumber { get; set; }
    public bool HeaderSolenoidDepthCompensation { get; set; }
    /// <summary>
    /// A double here, while the footer's columns for these limits are int and cut off fractions:
    /// 1.4 stays 1.4 here and would become 1 there.
    /// </summary>
    public double HeaderOcMinimumPPO2 { get; set; }
    public double HeaderOcMaximumPPO2 { get; set; }
    public double HeaderOcDecoPPO2 { get; set; }
    public double HeaderCcMinimumPPO2 { get; set; }
    public double HeaderCcMaximumPPO2 { get; set; }
    public bool HeaderDecoViolatedDisplayed { get; set; }
    public int HeaderLastStopDepth { get; set; }
    public int HeaderEndDiveDelay { get; set; }
    public int HeaderClockFormat { get; set; }
    public int HeaderTitleColor { get; set; }
    public bool HeaderShowOCOnlyPPO2 { get; set; }
    public int HeaderSalinity { get; set; }
    /// <summary>
    /// An int even where the member is a bool. In that case true is written as 1, and only 1 is
    /// read as true.
    /// </summary>
    public int HeaderCo2TempEnabled { get; set; }
    public int HeaderCo2TempWarmupFlags { get; set; }
    public int HeaderCo2TempReadyFlags { get; set; }
    public int HeaderCo2TempScrubberState { get; set; }
    public int HeaderCo2TempCurrentRct { get; set; }
    public int HeaderCo2TempCurrentRst { get; set; }
    public int HeaderCo2TempMinimumRct { get; set; }
    public int HeaderCo2TempMinimumRctDiveMinutes { get; set; }
    public int HeaderCo2TempMinimumRst { get; set; }
    public int HeaderCo2TempMinimumRstDiveMinutes { get; set; }
    public int HeaderMode { get; set; }
    public int HeaderGasState { get; set; }
    public int HeaderAI_Mode { get; set; }
    public int HeaderGTR_Mode { get; set; }
    public int HeaderAI_Unit { get; set; }
    public string? HeaderAI_T1_SerialNumber { get; set; }
    public int HeaderAI_T1_TankSize { get; set; }
    public int HeaderAI_T1_MaxPressure { get; set; }
    public int HeaderAI_T1_ReservePressure { get; set; }
    public bool HeaderAI_T1_On { get; set; }
    public string? HeaderAI_T1_Name { get; set; }
    public string? HeaderAI_T2_SerialNumber { get; set; }
    public int HeaderAI_T2_TankSize { get; set; }
    public int HeaderAI_T2_MaxPressure { get; set; }
    public int HeaderAI_T2_ReservePressure { get; set; }
    public bool HeaderAI_T2_On { get; set; }
    public string? HeaderAI_T2_Name { get; set; }
    /// <summary>
    /// Tanks 3 and 4 have no column for their size among the header's, only among the footer's, so
    /// a size read from the row reaches the footer alone.
    /// </summary>
    public string? HeaderAI_T3_SerialNumber { get; set; }
    public int HeaderAI_T3_MaxPressure { get; set; }
    public int HeaderAI_T3_ReservePressure { get; set; }
    public bool HeaderAI_T3_On { get; set; }
    public string? HeaderAI_T3_Name { get; set; }
    public string? HeaderAI_T4_SerialNumber { get; set; }
    public int HeaderAI_T4_MaxPressure { get; set; }
    public int HeaderAI_T4_ReservePressure { get; set; }
    public bool HeaderAI_T4_On { get; set; }
    public string? HeaderAI_T4_Name { get; set; }
    public int HeaderSideMountSwitchPressure { get; set; }
    public int HeaderExtendedDiveSampleIndicator { get; set; }
    public int HeaderOem { get; set; }
    [Header("Language")] public int HeaderLang { get; set; }
    public int HeaderOCRecSubMode { get; set; }
    public int HeaderTotalStackTimeInSeconds { get; set; }
    public int HeaderRemainingStackTimeInSeconds { get; set; }
    public int HeaderTotalOnTimeInSeconds { get; set; }
    public int HeaderDepthAlertEnabled { get; set; }
    public float HeaderDepthAlertValue { get; set; }
    public int HeaderTimeAlertEnabled { get; set; }
    public int HeaderTimeAlertValueInMinutes { get; set; }
    public int HeaderLowNdlAlertEnabled { get; set; }
    public int HeaderLowNdlAlertValueInMinutes { get; set; }
    public int FooterSurfaceTime { get; set; }
    /// <summary>
    /// Fill overwrites the footer's unit here with the one decided from the header, for which the
    /// row has no column. On reading, the header's unit is decided from this value and
    /// imperialUnits.
    /// </summary>
    public int FooterTempUnitSystem { get; set; }
    /// <summary>
    /// Has neither prefix nor mark, so the mapping does not fill or read it, and the same holds for
    /// errorHistory. The voltages are carried by startBatteryVoltage and endBatteryVoltage.
    /// </summary>
    public double InternalBatteryVoltage { get; set; }
    [Header("InternalBatteryVoltage_d100")] public float InternalBatteryVoltage_d100 { get; set; }
    public float FooterInternalBatteryVoltage_d100 { get; set; }
    public bool FooterO2Sensor1Status { get; set; }
    public bool FooterO2Sensor2Status { get; set; }
    public bool FooterO2Sensor3Status { get; set; }
    public int FooterOcGas0O2Percent { get; set; }
    public int FooterOcGas1O2Percent { get; set; }
    public int FooterOcGas2O2Percent { get; set; }
    public int FooterOcGas3O2Percent { get; set; }
    public int FooterOcGas4O2Percent { get; set; }
    public int FooterOcGas0HePercent { get; set; }
    public int FooterOcGas1HePercent { get; set; }
    public int FooterOcGas2HePercent { get; set; }
    public int FooterOcGas3HePercent { get; set; }
    public int FooterOcGas4HePercent { get; set; }
    public int FooterCcGas0O2Percent { get; set; }
    public int FooterCcGas1O2Percent { get; set; }
    public int FooterCcGas2O2Percent { get; set; }
    public int FooterCcGas3O2Percent { get; set; }
    public int FooterCcGas4O2Percent { get; set; }
    public int FooterCcGas0HePercent { get; set; }
    public int FooterCcGas1HePercent { get; set; }
    public int FooterCcGas2HePercent { get; set; }
    public int FooterCcGas3HePercent { get; set; }
    public int FooterCcGas4HePercent { get; set; }
    public int FooterSwitchUpSetting { get; set; }
    public int FooterSwitchUpDepth { get; set; }
    public int FooterSwitchDownSetting { get; set; }
    public int FooterSwitchDownDepth { get; set; }
    public int FooterO2SensorMode { get; set; }
    public int FooterSurfacePressure { get; set; }
    public string? FooterErrorFlags0 { get; set; }
    public string? FooterErrorFlags1 { get; set; }
    public string? FooterErrorFlags2 { get; set; }
    public string? FooterErrorFlags3 { get; set; }
    public string? FooterErrorAcks0 { get; set; }
    public string? FooterErrorAcks1 { get; set; }
    public string? FooterErrorAcks2 { get; set; }
    public string? FooterErrorAcks3 { get; set; }
    public int FooterCurrentEventLogNumber { get; set; }
    public bool FooterSolenoidDepthCompensation { get; set; }
    public int FooterOcMinimumPPO2 { get; set; }
    public int FooterOcMaximumPPO2 { get; set; }
    public int FooterOcDecoPPO2 { get; set; }
    public int FooterCcMinimumPPO2 { get; set; }
    public int FooterCcMaximumPPO2 { get; set; }
    public bool FooterDecoViolatedDisplayed { get; set; }
    public int FooterLastStopDepth { get; set; }
    public int FooterEndDiveDelay { get; set; }
    public int FooterClockFormat { get; set; }
    public int FooterTitleColor { get; set; }
    public bool FooterShowOCOnlyPPO2 { get; set; }
    public int FooterSalinity { get; set; }
    public int FooterGfs { get; set; }
    public int FooterCo2TempEnabled { get; set; }
    public int FooterCo2TempWarmupFlags { get; set; }
    public int FooterCo2TempReadyFlags { get; set; }
    public int FooterCo2TempScrubberState { get; set; }
    public int FooterCo2TempCurrentRct { get; set; }
    public int FooterCo2TempCurrentRst { get; set; }
    public int FooterCo2TempMinimumRct { get; set; }
    public int FooterCo2TempMinimumRctDiveMinutes { get; set; }
    public int FooterCo2TempMinimumRst { get; set; }
    public int FooterCo2TempMinimumRstDiveMinutes { get; set; }
    public int FooterMode { get; set; }
    public int FooterGasState { get; set; }
    public int FooterAI_Mode { get; set; }
    public int FooterGTR_Mode { get; set; }
    public int FooterAI_Unit { get; set; }
    public string? FooterAI_T1_SerialNumber { get; set; }
    public int FooterAI_T1_TankSize { get; set; }
    public int FooterAI_T1_MaxPressure { get; set; }
    public int FooterAI_T1_ReservePressure { get; set; }
    public bool FooterAI_T1_On { get; set; }
    public string? FooterAI_T1_Name { get; set; }
    public string? FooterAI_T2_SerialNumber { get; set; }
    public int FooterAI_T2_TankSize { get; set; }
    public int FooterAI_T2_MaxPressure { get; set; }
    public int FooterAI_T2_ReservePressure { get; set; }
    public bool FooterAI_T2_On { get; set; }
    public string? FooterAI_T2_Name { get; set; }
    public string? FooterAI_T3_SerialNumber { get; set; }
    public int FooterAI_T3_TankSize { get; set; }
    public int FooterAI_T3_MaxPressure { get; set; }
    public int FooterAI_T3_ReservePressure { get; set; }
    public bool FooterAI_T3_On { get; set; }
    public string? FooterAI_T3_Name { get; set; }
    public string? FooterAI_T4_SerialNumber { get; set; }
    public int FooterAI_T4_TankSize { get; set; }
    public int FooterAI_T4_MaxPressure { get; set; }
    public int FooterAI_T4_ReservePressure { get; set; }
    public bool FooterAI_T4_On { get; set; }
    public string? FooterAI_T4_Name { get; set; }
    public int FooterSideMountSwitchPressure { get; set; }
    public int FooterExtendedDiveSampleIndicator { get; set; }
    public int FooterAverageDiveDepth { get; set; }
    /// <summary>
    /// ToDiveLog passes the dive through EnsureDiveTimeIsInSeconds after reading this, so the
    /// finished dive may show another number than the row.
    /// </summary>
    public int FooterDiveTimeInSeconds { get; set; }
    /// <summary>
    /// Belongs to the final record, although the columns around it are the footer's. Only the mark
    /// says so.
    /// </summary>
    [Final("LogChecksum")] public int LogChecksum { get; set; }
    public int FooterOem { get; set; }
    [Footer("Language")] public int FooterLang { get; set; }
    public float FooterAverageSacPSIPerMin { get; set; }
    public int FooterOCRecSubMode { get; set; }
    public int FooterTotalStackTimeInSeconds { get; set; }
    public int FooterRemainingStackTimeInSeconds { get; set; }
    public int FooterTotalOnTimeInSeconds { get; set; }
    public int FooterDepthAlertEnabled { get; set; }
    public float FooterDepthAlertValue { get; set; }
    public int FooterTimeAlertEnabled { get; set; }
    public int FooterTimeAlertValueInMinutes { get; set; }
    public int FooterLowNdlAlertEnabled { get; set; }
    public int FooterLowNdlAlertValueInMinutes { get; set; }
    /// <summary>
    /// Reading turns 0 into 10000 ms. ToDBLogs writes the header's rate as it is, even a negative
    /// one, while ToWholeRows puts a mean in place of anything below 1.
    /// </summary>
    [Header("SampleRateMs")] public int sampleRateMs { get; set; }

    /// <summary>
    /// For a row made by Fill, MaxTime shows the timestamp of the dive's end and MaxDepth a depth
    /// without its fraction. The dive's own key, diveId, does not appear.
    /// </summary>
    public override string ToString() => $"[Dive Log: Id={id}, Number={number},  MaxDepth={maxDepth}, MaxTime={maxTime}]";
}
