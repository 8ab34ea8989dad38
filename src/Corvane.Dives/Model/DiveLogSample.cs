using System.Runtime.CompilerServices;
using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>
/// One entry of a dive's profile. A log book holds millions of them, so those of a dive lie side by side in one block, in
/// fields as narrow as the dive computers' own, and values that only some dives have are kept apart. A value from a broken
/// file that doesn't fit becomes the nearest one that does.
/// </summary>
public partial struct DiveLogSample
{
    private Rarities? _rarities;
    private int _time;
    private ushort _nextStopDepth, _timeToSurface, _nextStopTime, _currentNoDecoLimit, _atPlusFive, _pressure0, _pressure1, _sacWord, _batteryHundredths;
    private short _waterTemperature, _ascentRateTenths;
    private byte _o2, _he, _setPoint, _decoCeiling, _gf99, _cns, _batteryPercent, _millivolts1, _millivolts2, _millivolts3, _status0, _status1, _gasTime;

    /// <summary>Bits 0 to 5: gas switch needed, external PPO2, set point type, circuit switch type, circuit mode, CCR mode. Bits 6 and 7: solenoid fired.</summary>
    private byte _flags;

    /// <summary>Always 0; kept because exported files have this field.</summary>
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
    public int BacklightCurrent { get => Rare(Rarity.Backlight); set => SetRare(Rarity.Backlight, ToByte(value)); }
    public int CurrentPPO2SetPoint { get => _setPoint; set => _setPoint = ToByte(value); }
    public int LightLevelReading { get => Rare(Rarity.LightLevel); set => SetRare(Rarity.LightLevel, ToWord(value)); }
    public int CentralNervousSystemPercentage { get => _cns; set => _cns = ToByte(value); }
    public int DecoCeiling { get => _decoCeiling; set => _decoCeiling = ToByte(value); }

    /// <summary>Percent; 255 means on-gassing, and nothing above 199 is a gradient factor.</summary>
    public int Gf99 { get => _gf99; set => _gf99 = ToByte(value); }

    /// <summary>Recorded in place of ceiling and GF99 when the dive uses the DCIEM model.</summary>
    public float SafeAscentDepth { get => (short)Rare(Rarity.SafeAscentDepth) / 100f; set => SetRare(Rarity.SafeAscentDepth, ToSignedWord((int)MathF.Round(value * 100f))); }

    /// <summary>Minutes to the surface if the diver stayed five more.</summary>
    public int AtPlusFive { get => _atPlusFive; set => _atPlusFive = ToWord(value); }

    public float FractionO2 => (float)(CurrentGasO2Percent * 0.01);
    public float FractionHe => (float)(CurrentGasHePercent * 0.01);

    // Transmitters 1 to 4. A status is the top four bits of the transmitter's word, left in place; a pressure is in psi.
    public int WAISensor0Battery { get => _status0 << 8; set => _status0 = (byte)(value >> 8); }
    public int WAISensor1Battery { get => _status1 << 8; set => _status1 = (byte)(value >> 8); }
    public int WAISensor2Battery { get => Rare(Rarity.Status2); set => SetRare(Rarity.Status2, value & 0xFF00); }
    public int WAISensor3Battery { get => Rare(Rarity.Status3); set => SetRare(Rarity.Status3, value & 0xFF00); }
    public int WAISensor0Pressure { get => _pressure0; set => _pressure0 = ToWord(value); }
    public int WAISensor1Pressure { get => _pressure1; set => _pressure1 = ToWord(value); }
    public int WAISensor2Pressure { get => Rare(Rarity.Pressure2); set => SetRare(Rarity.Pressure2, ToWord(value)); }
    public int WAISensor3Pressure { get => Rare(Rarity.Pressure3); set => SetRare(Rarity.Pressure3, ToWord(value)); }

    /// <summary>Psi.</summary>
    public int HpDilPressure { get => Rare(Rarity.HpDilWord) * 2; set => SetRare(Rarity.HpDilWord, ToWord(value / 2)); }

    /// <summary>Psi.</summary>
    public int HpO2Pressure { get => Rare(Rarity.HpO2Word) * 2; set => SetRare(Rarity.HpO2Word, ToWord(value / 2)); }

    /// <summary>Minutes, or a code that says why there is no time.</summary>
    public int WAISensorGasTimeRemaining { get => _gasTime; set => _gasTime = ToByte(value); }

    /// <summary>Surface air consumption, psi per minute.</summary>
    public float SAC { get; set; }

    public float Sac => SAC;

    public float AscentRate { get => _ascentRateTenths / 10f; set => _ascentRateTenths = ToSignedWord((int)MathF.Round(value * 10f)); }

    /// <summary>A record that the reader keeps undecoded; every other member is 0 then. Whoever wants profile values skips it.</summary>
    public byte[]? RawBytes
    {
        get => _rarities?.RawBytes;
        set
        {
            if (value != RawBytes) _rarities = new(_rarities?.Words ?? default, value);
        }
    }

    public int AveloGasPercentRemaining { get => Rare(Rarity.AveloGasPercent); set => SetRare(Rarity.AveloGasPercent, ToByte(value)); }
    public int AveloBuoyancyGrams { get => (short)Rare(Rarity.AveloBuoyancy); set => SetRare(Rarity.AveloBuoyancy, ToSignedWord(value)); }
    public int AveloPumpingStatus { get => Rare(Rarity.AveloPumping); set => SetRare(Rarity.AveloPumping, ToByte(value)); }
    public int AveloRMV { get => Rare(Rarity.AveloRmv); set => SetRare(Rarity.AveloRmv, ToWord(value)); }

    // The words that the transmitters sent, put together again from status and pressure.
    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor0_data { get => Transmitter(0).Word; set => SetWord(0, value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor1_data { get => Transmitter(1).Word; set => SetWord(1, value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor2_data { get => Transmitter(2).Word; set => SetWord(2, value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sensor3_data { get => Transmitter(3).Word; set => SetWord(3, value); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int gasTimeData { get => Rare(Rarity.GasTimeWord); set => SetRare(Rarity.GasTimeWord, ToByte(value)); }

    [JsonConverter(typeof(IntStringDTOConverter))]
    public int sac_data { get => _sacWord; set => _sacWord = ToRecordedWord(value); }

    /// <summary>What transmitter 0 to 3 sent.</summary>
    public TransmitterReading Transmitter(int index) => index switch
    {
        0 => new(WAISensor0Battery, WAISensor0Pressure),
        1 => new(WAISensor1Battery, WAISensor1Pressure),
        2 => new(WAISensor2Battery, WAISensor2Pressure),
        3 => new(WAISensor3Battery, WAISensor3Pressure),
        _ => throw new ArgumentOutOfRangeException(nameof(index)),
    };

    /// <summary>Ignores a word that only repeats status and pressure: it would round down a pressure that is odd. In files the word may also be missing, as 0.</summary>
    private void SetWord(int transmitter, int word)
    {
        if (word is > 0 and <= ushort.MaxValue && word != Transmitter(transmitter).Word) SetTransmitter(transmitter, (ushort)word);
    }

    private int Flag(int bit) => _flags >> bit & 1;

    /// <summary>Sets the flag for 1 alone. Older files have other numbers than 0 and 1, which count as 0.</summary>
    private void SetFlag(int bit, int value) => _flags = (byte)(_flags & ~(1 << bit) | (value == 1 ? 1 << bit : 0));

    // Written so that the compiler drops the check of a value that comes from a byte or a word.
    private static byte ToByte(int value) => (uint)value <= byte.MaxValue ? (byte)value : (byte)Nearest(value, byte.MaxValue);

    private static ushort ToWord(int value) => (uint)value <= ushort.MaxValue ? (ushort)value : (ushort)Nearest(value, ushort.MaxValue);

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static int Nearest(int value, int highest) => value < 0 ? 0 : highest;

    // A number beyond 16 bits was never recorded. The nearest one would be a code, so it becomes 0.
    private static ushort ToRecordedWord(int value) => value is >= ushort.MinValue and <= ushort.MaxValue ? (ushort)value : (ushort)0;

    private static short ToSignedWord(int value) => (short)Math.Clamp(value, short.MinValue, short.MaxValue);
}
