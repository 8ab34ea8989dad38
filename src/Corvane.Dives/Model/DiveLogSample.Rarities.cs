using System.Runtime.CompilerServices;

namespace Corvane.Dives;

// Values that only some dives have lie in an object of their own. Most samples have none, or share one. It never changes,
// because a copy of a sample refers to the same object.
public partial struct DiveLogSample
{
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

    private void SetRare(Rarity rarity, int value) => SetRare([(rarity, value)]);

    private void SetRare(ReadOnlySpan<(Rarity Rarity, int Value)> values)
    {
        var (words, isNew) = (_rarities?.Words ?? default, false);
        foreach (var (rarity, value) in values)
        {
            isNew |= words[(int)rarity] != (ushort)value;
            words[(int)rarity] = (ushort)value;
        }

        if (isNew) _rarities = new(words, RawBytes);
    }

    private sealed class Rarities(RareWords words, byte[]? rawBytes)
    {
        /// <summary>Shared by all samples without an extension record: transmitters 3 and 4 then hold the code for "not there".</summary>
        public static readonly Rarities WithoutExtension = MakeWithoutExtension();

        public readonly byte[]? RawBytes = rawBytes;
        public readonly RareWords Words = words;

        private static Rarities MakeWithoutExtension()
        {
            const ushort noTransmitter = 0xFFEF;
            var sample = new DiveLogSample();
            sample.SetTransmitter(2, noTransmitter);
            sample.SetTransmitter(3, noTransmitter);
            return sample._rarities!;
        }
    }

    [InlineArray((int)Rarity.Count)]
    private struct RareWords
    {
        private ushort _first;
    }
}
