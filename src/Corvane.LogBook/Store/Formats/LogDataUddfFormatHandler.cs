using Corvane.Dives;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Store;

/// <summary>Dives from other programs: a UDDF document of one dive, compressed in the first data field.</summary>
internal sealed class LogDataUddfFormatHandler : ILogDataFormatHandler
{
    public string FormatName => "uddf";

    public int Version => 0;

    /// <param name="otherData">The dive's key, when the file told it. The document itself no longer has the start's time zone.</param>
    public DiveLog? PopulateLogDataWithDataBytes(byte[] bytes, log_data row, object? otherData)
    {
        SampleLimit.Check(CountSamples(bytes));
        var found = new ReferencedUDDFDiveData(UDDFFormatHelpers.ReadDocument(bytes));
        var dive = UDDFDiveLogImporter.UddfToDiveLog(found);
        dive.DiveLogSamples = UDDFWaypointsToRecords.UddfDiveWayPointsToDiveLogRecords(found);
        dive.DiveID = otherData as string ?? UDDFFormatHelpers.GenerateLogId(found.Dive.id, found.Start);
        dive.DiveLogDetails = UDDFDiveLogDetailsImporter.UddfToDiveDetails(dive.DiveID, found);
        row.data_bytes_1 = bytes.ToCompressedByteArray();
        return dive;
    }

    public int CountSamples(log_data row) => row.GetStored().ReadCompressed(CountSamples);

    public DiveLog? GetDiveLog(log_data row)
    {
        var dive = UDDFDiveLogImporter.UddfToDiveLog(new(row.GetStored().ReadCompressed(UDDFFormatHelpers.ReadOutline)));
        // The document takes much more memory than the dive.
        dive.DiveLogSamples = new DeferredSamples(() => UDDFWaypointsToRecords.UddfDiveWayPointsToDiveLogRecords(Read(row)));
        return dive;
    }

    public DiveLogDetails GetDiveDetails(log_data row, DiveLog dive)
        => dive.DiveLogDetails ?? UDDFDiveLogDetailsImporter.UddfToDiveDetails(row.log_id, Read(row));

    /// <summary>The name may be from anybody, and its ending would say how the file is opened.</summary>
    public ExtractLogDataResult ExtractLogDataForFile(log_data row)
        => new(row.GetStored().FromCompressedByteArray(), row.file_name ?? "", $"{Path.GetFileNameWithoutExtension(row.file_name)}.{FormatName}");

    /// <summary>By their tags, of which each has two.</summary>
    private static int CountSamples(ReadOnlySpan<byte> document) => document.Count("waypoint"u8) / 2;

    private static ReferencedUDDFDiveData Read(log_data row) => new(row.GetStored().ReadCompressed(UDDFFormatHelpers.ReadDocument));
}
