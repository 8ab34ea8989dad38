using Corvane.Dives;

namespace Corvane.LogBook.Cloud;

/// <summary>A dive as the cloud keeps it: its samples are apart, JSON in a compressed text.</summary>
internal sealed record DiveLogWithCompressedRecords(string? CompressedRecords, DiveLog? DiveLog)
{
    /// <summary>Leaves the dive without samples, and with no details but its id: those are uploaded by themselves.</summary>
    public static DiveLogWithCompressedRecords Pack(DiveLog dive)
    {
        var samples = dive.DiveLogSamples.ToJson().ToCompressedString();
        (dive.DiveLogSamples, dive.DiveLogDetails) = ([], new DiveLogDetails(DiveLogSerialNumberUtil.GetDiveID(dive)));
        return new(samples, dive);
    }

    /// <summary>The dive with its samples; without them where they are damaged, and none where they are something else.</summary>
    public DiveLog? Unpack()
    {
        try
        {
            var dive = DiveLog ?? throw new InvalidDataException("There is no dive.");
            dive.DiveLogSamples = CompressedRecords.FromCompressedString().FromJson<List<DiveLogSample>>() ?? [];
            return dive;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Exception in ParseReturnedResponse:{ex.Message} {ex.InnerException}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }
}
