using System.Runtime.CompilerServices;

namespace Corvane.Dives;

// What only some dives have. Most samples do without the object for it, or share one.
public sealed partial class DiveLogSample
{
    private Rarities? _rarities;

    private enum Rarity
    {
        Status2,
        Pressure2,
        Status3,
        Pressure3,
        HpDilWord,
        HpO2Word,
        SafeAscentDepth,
        AveloGasPercent,
        AveloBuoyancy,
        AveloPumping,
        AveloRmv,
        LightLevel,
        Backlight,
        GasTimeWord,
        Count,
    }

    private ushort Rare(Rarity rarity) => _rarities is null ? (ushort)0 : _rarities.Words[(int)rarity];

    private void SetRare(Rarity rarity, int value)
    {
        if ((ushort)value != Rare(rarity)) OwnRarities().Words[(int)rarity] = (ushort)value;
    }

    private Rarities OwnRarities()
    {
        if (_rarities is null || _rarities == Rarities.WithoutExtension) _rarities = new() { Words = _rarities?.Words ?? default };
        return _rarities;
    }

    private sealed class Rarities
    {
        /// <summary>Shared by all samples without an extension record: transmitters 3 and 4 then hold the code for "not there".</summary>
        public static readonly Rarities WithoutExtension = new();

        public byte[]? RawBytes;
        public RareWords Words;

        static Rarities()
        {
            const ushort noTransmitter = 0xFFEF;
            WithoutExtension.Words[(int)Rarity.Status2] = WithoutExtension.Words[(int)Rarity.Status3] = noTransmitter & 0xF000;
            WithoutExtension.Words[(int)Rarity.Pressure2] = WithoutExtension.Words[(int)Rarity.Pressure3] = PressureOf(noTransmitter);
        }
    }

    [InlineArray((int)Rarity.Count)]
    private struct RareWords
    {
        private ushort _first;
    }
}
