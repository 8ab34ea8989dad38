using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>Inert gas in the sixteen tissues of the decompression model.</summary>
/// <remarks>Five records hold it, each with seven values from byte 4 on; unlike all else in a log they are little-endian.</remarks>
public sealed record TissuesRecord(IReadOnlyList<double> NitrogenTissues, IReadOnlyList<double> HeliumTissues)
{
    private const int Tissues = 16;
    private const int FirstValue = 4;

    public static TissuesRecord ParseTissuesRecord(params ReadOnlySpan<byte[]> records)
    {
        var values = new List<double>();
        foreach (var record in records)
        {
            for (var offset = FirstValue; offset < record.Length && values.Count < 2 * Tissues; offset += sizeof(float))
                values.Add(ReadSingleLittleEndian(record.AsSpan(offset)));
        }

        return new TissuesRecord(values[..Tissues], values[Tissues..(2 * Tissues)]);
    }
}
