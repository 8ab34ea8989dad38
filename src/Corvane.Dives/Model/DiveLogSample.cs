using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>
/// One entry of a dive's profile. A log book holds millions of them, so the values rest in fields no wider
/// than any source fills; what a broken file offers beyond that stops at the nearest value.
/// </summary>
public sealed class DiveLogSample
{
    private int _time;
    private ushort _nextStopDepth, _timeToSurface, _nextStopTime, _currentNoDecoLimit, _lightLevelReading,
        _centralNervousSystemPercentage, _decoCeiling, _gf99, _atPlusFive, _wAISensor0Battery, _wAISensor1Battery,
        _wAISensor2Battery, _wAISensor3Battery, _wAISensor0Pressure, _wAISensor1Pressure, _wAISensor2Pressure,
        _wAISensor3Pressure, _aveloRMV, _sensor0Data, _sensor1Data, _sensor2Data, _sensor3Data, _gasTimeData,
        _sacData;
    private short _waterTemperature, _aveloBuoyancyGrams;
    private byte _diveSampleIdentifier, _currentGasO2Percent, _currentGasHePercent, _batteryPercentRemaining,
        _externalPPO2, _setPointType, _solenoidFiredCount, _circuitMode, _ccrMode, _circuitSwitchType,
        _backlightCurrent, _currentPPO2SetPoint, _wAISensorGasTimeRemaining, _aveloGasPercentRemaining,
        _aveloPumpingStatus;

    /// <summary>Never filled by a dive computer.</summary>
    public int DiveSampleIdentifier { get => _diveSampleIdentifier; set => _diveSampleIdentifier = ToByte(value); }

    /// <summary>Seconds from the first entry of the profile; set when a dive's samples are loaded.</summary>
    [JsonIgnore]
    public float TimeSinceStartInSeconds { get; set; }

    /// <summary>Position in the log in steps of the sample interval; an index, not a time to rely on.</summary>
    public int Time
    {
        get => _time;
        set => _time = Math.Max(value, 0);
    }

    /// <summary>In the unit that the header's <see cref="DiveLogHeader.DiveSampleUnitSystem"/> names.</summary>
    public float Depth { get; set; }

    public int NextStopDepth { get => _nextStopDepth; set => _nextStopDepth = ToWord(value); }

    /// <summary>Minutes.</summary>
    public int TimeToSurface { get => _timeToSurface; set => _timeToSurface = ToWord(value); }

    /// <summary>Bar.</summary>
    public float AveragePPO2 { get; set; }

    public int CurrentGasO2Percent { get => _currentGasO2Percent; set => _currentGasO2Percent = ToByte(value); }
    public int CurrentGasHePercent { get => _currentGasHePercent; set => _currentGasHePercent = ToByte(value); }

    /// <summary>Minutes.</summary>
    public int NextStopTime { get => _nextStopTime; set => _nextStopTime = ToWord(value); }

    public float BatteryVoltage { get; set; }
    public int BatteryPercentRemaining { get => _batteryPercentRemaining; set => _batteryPercentRemaining = ToByte(value); }

    /// <summary>Minutes.</summary>
    public int CurrentNoDecoLimit { get => _currentNoDecoLimit; set => _currentNoDecoLimit = ToWord(value); }

    public bool GasSwitchNeeded { get; set; }
    public int ExternalPPO2 { get => _externalPPO2; set => _externalPPO2 = ToByte(value); }
    public int SetPointType { get => _setPointType; set => _setPointType = ToByte(value); }
    public int SolenoidFiredCount { get => _solenoidFiredCount; set => _solenoidFiredCount = ToByte(value); }

    /// <summary>1 while the diver breathes open circuit, 0 on the loop.</summary>
    public int CircuitMode { get => _circuitMode; set => _circuitMode = ToByte(value); }

    public int CcrMode { get => _ccrMode; set => _ccrMode = ToByte(value); }

    /// <summary>1 when the loop is semi-closed.</summary>
    public int CircuitSwitchType { get => _circuitSwitchType; set => _circuitSwitchType = ToByte(value); }

    /// <summary>As recorded; <see cref="CoreParserUtilities.ParsingUtil.CorrectByteForNegativeTemperature"/> gives the degrees.</summary>
    public int WaterTemperature { get => _waterTemperature; set => _waterTemperature = ToSignedWord(value); }

    public float Sensor1Millivolts { get; set; }
    public float Sensor2Millivolts { get; set; }
    public float Sensor3Millivolts { get; set; }
    public int BacklightCurrent { get => _backlightCurrent; set => _backlightCurrent = ToByte(value); }
    public int CurrentPPO2SetPoint { get => _currentPPO2SetPoint; set => _currentPPO2SetPoint = ToByte(value); }
    public int LightLevelReading { get => _lightLevelReading; set => _lightLevelReading = ToWord(value); }
    public int CentralNervousSystemPercentage { get => _centralNervousSystemPercentage; set => _centralNervousSystemPercentage = ToWord(value); }
    public int DecoCeiling { get => _decoCeiling; set => _decoCeiling = ToWord(value); }

    /// <summary>Percent; 255 means on-gassing, and nothing above 199 is a gradient factor.</summary>
    public int Gf99 { get => _gf99; set => _gf99 = ToWord(value); }

    /// <summary>Filled in place of ceiling and GF99 by the DCIEM model.</summary>
    public float SafeAscentDepth { get; set; }

    /// <summary>Minutes to the surface if the diver stayed five more.</summary>
    public int AtPlusFive { get => _atPlusFive; set => _atPlusFive = ToWord(value); }

    public float FractionO2 => (float)(CurrentGasO2Percent * 0.01);
    public float FractionHe => (float)(CurrentGasHePercent * 0.01);

    // Transmitters 1 to 4. A status is the top four bits of the transmitter's word, left in place; a pressure is in psi.
    public int WAISensor0Battery { get => _wAISensor0Battery; set => _wAISensor0Battery = ToWord(value); }
    public int WAISensor1Battery { get => _wAISensor1Battery; set => _wAISensor1Battery = ToWord(value); }
    public int WAISensor2Battery { get => _wAISensor2Battery; set => _wAISensor2Battery = ToWord(value); }
    public int WAISensor3Battery { get => _wAISensor3Battery; set => _wAISensor3Battery = ToWord(value); }
    public int WAISensor0Pressure { get => _wAISensor0Pressure; set => _wAISensor0Pressure = ToWord(value); }
    public int WAISensor1Pressure { get => _wAISensor1Pressure; set => _wAISensor1Pressure = ToWord(value); }
    public int WAISensor2Pressure { get => _wAISensor2Pressure; set => _wAISensor2Pressure = ToWord(value); }
    public int WAISensor3Pressure { get => _wAISensor3Pressure; set => _wAISensor3Pressure = ToWord(value); }

    /// <summary>Psi.</summary>
    public int HpDilPressure { get; set; }

    /// <summary>Psi.</summary>
    public int HpO2Pressure { get; set; }

    /// <summary>Minutes, or a code that says why there is no time.</summary>
    public int WAISensorGasTimeRemaining { get => _wAISensorGasTimeRemaining; set => _wAISensorGasTimeRemaining = ToByte(value); }

    /// <summary>Surface air consumption, psi per minute.</summary>
    public float SAC { get; set; }

    public float Sac => SAC;

    public float AscentRate { get; set; }

    /// <summary>A record that the reader keeps undecoded; every other member is 0 then. Whoever wants profile values skips it.</summary>
    public byte[]? RawBytes { get; set; }

    public int AveloGasPercentRemaining { get => _aveloGasPercentRemaining; set => _aveloGasPercentRemaining = ToByte(value); }
    public int AveloBuoyancyGrams { get => _aveloBuoyancyGrams; set => _aveloBuoyancyGrams = ToSignedWord(value); }
    public int AveloPumpingStatus { get => _aveloPumpingStatus; set => _aveloPumpingStatus = ToByte(value); }
    public int AveloRMV { get => _aveloRMV; set => _aveloRMV = ToWord(value); }

    // The words as recorded, from which the members above were taken; some are codes in place of a reading.
    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor0_data { get => _sensor0Data; set => _sensor0Data = ToWord(value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor1_data { get => _sensor1Data; set => _sensor1Data = ToWord(value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor2_data { get => _sensor2Data; set => _sensor2Data = ToWord(value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor3_data { get => _sensor3Data; set => _sensor3Data = ToWord(value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int gasTimeData { get => _gasTimeData; set => _gasTimeData = ToWord(value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sac_data { get => _sacData; set => _sacData = ToWord(value); }

    /// <summary>What transmitter 0 to 3 sent.</summary>
    public TransmitterReading Transmitter(int index) => index switch
    {
        0 => new(_wAISensor0Battery, _wAISensor0Pressure, _sensor0Data),
        1 => new(_wAISensor1Battery, _wAISensor1Pressure, _sensor1Data),
        2 => new(_wAISensor2Battery, _wAISensor2Pressure, _sensor2Data),
        3 => new(_wAISensor3Battery, _wAISensor3Pressure, _sensor3Data),
        _ => throw new ArgumentOutOfRangeException(nameof(index)),
    };

    private static byte ToByte(int value) => (byte)Math.Clamp(value, byte.MinValue, byte.MaxValue);

    private static ushort ToWord(int value) => (ushort)Math.Clamp(value, ushort.MinValue, ushort.MaxValue);

    private static short ToSignedWord(int value) => (short)Math.Clamp(value, short.MinValue, short.MaxValue);
}
