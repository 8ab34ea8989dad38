using System.Runtime.CompilerServices;
using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>
/// One entry of a dive's profile. A log book holds millions of them, so the values rest in fields as narrow as the
/// dive computers' own; what a broken file offers beyond that stops at the nearest value.
/// </summary>
public sealed partial class DiveLogSample
{
    private int _time;
    private ushort _nextStopDepth, _timeToSurface, _nextStopTime, _currentNoDecoLimit, _atPlusFive, _gf99, _cns;
    private ushort _pressure0, _pressure1, _pressure2, _pressure3, _hpDilWord, _hpO2Word;
    private ushort _sacWord, _aveloRmv, _lightLevel, _batteryHundredths;
    private short _waterTemperature, _ascentRateTenths, _safeAscentDepthHundredths, _aveloBuoyancy;
    private byte _o2, _he, _setPoint, _decoCeiling, _batteryPercent, _millivolts1, _millivolts2, _millivolts3;
    private byte _status0, _status1, _status2, _status3, _gasTime, _gasTimeWord, _backlight, _aveloGasPercent, _aveloPumping;

    /// <summary>Bits 0 to 5: gas switch needed, external PPO2, set point type, circuit switch type, circuit mode, CCR mode. Bits 6 and 7: solenoid fired.</summary>
    private byte _flags;

    /// <summary>Nothing has ever filled it; exported files have it.</summary>
    public int DiveSampleIdentifier => 0;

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

    public int CurrentGasO2Percent { get => _o2; set => _o2 = ToByte(value); }
    public int CurrentGasHePercent { get => _he; set => _he = ToByte(value); }

    /// <summary>Minutes.</summary>
    public int NextStopTime { get => _nextStopTime; set => _nextStopTime = ToWord(value); }

    public float BatteryVoltage { get => _batteryHundredths / 100f; set => _batteryHundredths = ToWord((int)MathF.Round(value * 100f)); }
    public int BatteryPercentRemaining { get => _batteryPercent; set => _batteryPercent = ToByte(value); }

    /// <summary>Minutes.</summary>
    public int CurrentNoDecoLimit { get => _currentNoDecoLimit; set => _currentNoDecoLimit = ToWord(value); }

    public bool GasSwitchNeeded { get => Flag(0) != 0; set => SetFlag(0, value ? 1 : 0); }
    public int ExternalPPO2 { get => Flag(1); set => SetFlag(1, value); }
    public int SetPointType { get => Flag(2); set => SetFlag(2, value); }
    public int SolenoidFiredCount { get => _flags >> 6; set => _flags = (byte)(_flags & 0x3F | Math.Clamp(value, 0, 3) << 6); }

    /// <summary>1 while the diver breathes open circuit, 0 on the loop.</summary>
    public int CircuitMode { get => Flag(4); set => SetFlag(4, value); }

    public int CcrMode { get => Flag(5); set => SetFlag(5, value); }

    /// <summary>1 when the loop is semi-closed.</summary>
    public int CircuitSwitchType { get => Flag(3); set => SetFlag(3, value); }

    /// <summary>As recorded; <see cref="CoreParserUtilities.ParsingUtil.CorrectByteForNegativeTemperature"/> gives the degrees.</summary>
    public int WaterTemperature { get => _waterTemperature; set => _waterTemperature = ToSignedWord(value); }

    public float Sensor1Millivolts { get => _millivolts1; set => _millivolts1 = ToByte((int)value); }
    public float Sensor2Millivolts { get => _millivolts2; set => _millivolts2 = ToByte((int)value); }
    public float Sensor3Millivolts { get => _millivolts3; set => _millivolts3 = ToByte((int)value); }
    public int BacklightCurrent { get => _backlight; set => _backlight = ToByte(value); }
    public int CurrentPPO2SetPoint { get => _setPoint; set => _setPoint = ToByte(value); }
    public int LightLevelReading { get => _lightLevel; set => _lightLevel = ToWord(value); }
    public int CentralNervousSystemPercentage { get => _cns; set => _cns = ToWord(value); }
    public int DecoCeiling { get => _decoCeiling; set => _decoCeiling = ToByte(value); }

    /// <summary>Percent; 255 means on-gassing, and nothing above 199 is a gradient factor.</summary>
    public int Gf99 { get => _gf99; set => _gf99 = ToWord(value); }

    /// <summary>Filled in place of ceiling and GF99 by the DCIEM model.</summary>
    public float SafeAscentDepth { get => _safeAscentDepthHundredths / 100f; set => _safeAscentDepthHundredths = ToSignedWord((int)MathF.Round(value * 100f)); }

    /// <summary>Minutes to the surface if the diver stayed five more.</summary>
    public int AtPlusFive { get => _atPlusFive; set => _atPlusFive = ToWord(value); }

    public float FractionO2 => (float)(CurrentGasO2Percent * 0.01);
    public float FractionHe => (float)(CurrentGasHePercent * 0.01);

    // Transmitters 1 to 4. A status is the top four bits of the transmitter's word, left in place; a pressure is in psi.
    public int WAISensor0Battery { get => _status0 << 8; set => _status0 = (byte)(value >> 8); }
    public int WAISensor1Battery { get => _status1 << 8; set => _status1 = (byte)(value >> 8); }
    public int WAISensor2Battery { get => _status2 << 8; set => _status2 = (byte)(value >> 8); }
    public int WAISensor3Battery { get => _status3 << 8; set => _status3 = (byte)(value >> 8); }
    public int WAISensor0Pressure { get => _pressure0; set => _pressure0 = ToWord(value); }
    public int WAISensor1Pressure { get => _pressure1; set => _pressure1 = ToWord(value); }
    public int WAISensor2Pressure { get => _pressure2; set => _pressure2 = ToWord(value); }
    public int WAISensor3Pressure { get => _pressure3; set => _pressure3 = ToWord(value); }

    /// <summary>Psi.</summary>
    public int HpDilPressure { get => _hpDilWord * 2; set => _hpDilWord = ToWord(value / 2); }

    /// <summary>Psi.</summary>
    public int HpO2Pressure { get => _hpO2Word * 2; set => _hpO2Word = ToWord(value / 2); }

    /// <summary>Minutes, or a code that says why there is no time.</summary>
    public int WAISensorGasTimeRemaining { get => _gasTime; set => _gasTime = ToByte(value); }

    /// <summary>Surface air consumption, psi per minute.</summary>
    public float SAC { get; set; }

    public float Sac => SAC;

    public float AscentRate { get => _ascentRateTenths / 10f; set => _ascentRateTenths = ToSignedWord((int)MathF.Round(value * 10f)); }

    /// <summary>A record that the reader keeps undecoded; every other member is 0 then. Whoever wants profile values skips it.</summary>
    public byte[]? RawBytes { get; set; }

    public int AveloGasPercentRemaining { get => _aveloGasPercent; set => _aveloGasPercent = ToByte(value); }
    public int AveloBuoyancyGrams { get => _aveloBuoyancy; set => _aveloBuoyancy = ToSignedWord(value); }
    public int AveloPumpingStatus { get => _aveloPumping; set => _aveloPumping = ToByte(value); }
    public int AveloRMV { get => _aveloRmv; set => _aveloRmv = ToWord(value); }

    // The words that the transmitters sent, put together again from status and pressure.
    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor0_data { get => Word(_status0, _pressure0); set => SetWord(value, ref _status0, ref _pressure0); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor1_data { get => Word(_status1, _pressure1); set => SetWord(value, ref _status1, ref _pressure1); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor2_data { get => Word(_status2, _pressure2); set => SetWord(value, ref _status2, ref _pressure2); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor3_data { get => Word(_status3, _pressure3); set => SetWord(value, ref _status3, ref _pressure3); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int gasTimeData { get => _gasTimeWord; set => _gasTimeWord = ToByte(value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sac_data { get => _sacWord; set => _sacWord = ToRecordedWord(value); }

    /// <summary>What transmitter 0 to 3 sent.</summary>
    public TransmitterReading Transmitter(int index) => index switch
    {
        0 => new(WAISensor0Battery, _pressure0),
        1 => new(WAISensor1Battery, _pressure1),
        2 => new(WAISensor2Battery, _pressure2),
        3 => new(WAISensor3Battery, _pressure3),
        _ => throw new ArgumentOutOfRangeException(nameof(index)),
    };

    private static int Word(byte status, ushort pressure) => status << 8 | pressure / 2;

    /// <summary>A word that says nothing new changes nothing: pressures from a file may be odd, or come with the word 0.</summary>
    private static void SetWord(int word, ref byte status, ref ushort pressure)
    {
        if (word is <= 0 or > ushort.MaxValue || word == Word(status, pressure)) return;
        (status, pressure) = (StatusOf((ushort)word), PressureOf((ushort)word));
    }

    private int Flag(int bit) => _flags >> bit & 1;

    /// <summary>Older files have other numbers than 0 and 1; whoever reads a flag asks for 1.</summary>
    private void SetFlag(int bit, int value) => _flags = (byte)(_flags & ~(1 << bit) | (value == 1 ? 1 << bit : 0));

    // Written so that the compiler drops the check of a value that comes from a byte or a word.
    private static byte ToByte(int value) => (uint)value <= byte.MaxValue ? (byte)value : (byte)Nearest(value, byte.MaxValue);

    private static ushort ToWord(int value) => (uint)value <= ushort.MaxValue ? (ushort)value : (ushort)Nearest(value, ushort.MaxValue);

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static int Nearest(int value, int highest) => value < 0 ? 0 : highest;

    // Beyond a word there is nothing that could have been recorded, and the highest words are codes.
    private static ushort ToRecordedWord(int value) => value is >= ushort.MinValue and <= ushort.MaxValue ? (ushort)value : (ushort)0;

    private static short ToSignedWord(int value) => (short)Math.Clamp(value, short.MinValue, short.MaxValue);
}
