using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>Reads a dive computer's list of its dives: records of 32 bytes in pages of 48.</summary>
public static class ManifestParser
{
    public const int MAXIMUM_MANIFEST_ITEMS = 48;
    public const int MANIFEST_SIZE = MAXIMUM_MANIFEST_ITEMS * ManifestRecord.MANIFEST_RECORD_SIZE_BYTES;

    public enum ResultCodes
    {
        SUCCESS = 0,
        FAIL_NOT_SUPPORTED = 1,
        FAIL_OUT_OF_RANGE = 2,
        FAIL_NULL_REFERENCE = 3,
    }

    /// <summary>
    /// The stored dives in the list's order; deleted ones and empty places are left out. One record of an unknown
    /// version fails the whole list, since a shorter one would look as if the computer had no more dives.
    /// </summary>
    /// <param name="unit">The list's length is a multiple of this: of a page from a dive computer, of a record in a file.</param>
    public static ManifestParserResult GetManifestRecords(byte[]? manifestData, int unit = MANIFEST_SIZE)
    {
        if (manifestData is null) return new ManifestParserResult(ResultCodes.FAIL_NULL_REFERENCE, []);
        if (manifestData.Length % unit != 0)
        {
            LogManager.Trace(
                $"Manifest is not the correct length.It is {manifestData.Length} but should be divisible by {unit}",
                LogManager.LOGLEVEL.WARNING);
        }

        var records = new List<ManifestRecord>();
        const int size = ManifestRecord.MANIFEST_RECORD_SIZE_BYTES;
        for (var offset = 0; offset + size <= manifestData.Length; offset += size)
        {
            var bytes = manifestData.AsSpan(offset, size);
            if (ReadUInt16BigEndian(bytes) != ManifestRecord.VALID_DIVE) continue;
            try
            {
                records.Add(ManifestRecord.Read(bytes));
            }
            catch (NotSupportedException)
            {
                return new ManifestParserResult(ResultCodes.FAIL_NOT_SUPPORTED, []);
            }
        }

        return new ManifestParserResult(ResultCodes.SUCCESS, records);
    }
}

public sealed record ManifestParserResult(ManifestParser.ResultCodes ResultCode, IReadOnlyList<ManifestRecord> ManifestRecords)
{
    public bool Success => ResultCode == ManifestParser.ResultCodes.SUCCESS;
}
