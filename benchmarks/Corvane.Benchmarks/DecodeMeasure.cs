/*
 * Times the decoding of 5,000 raw logs held in memory, with inflating the same logs from
 * compressed blobs as the floor. Create simulates 50 dives, copies each 100 times under new dive
 * numbers and compresses the copies beforehand, so neither timed pass includes that work. Both
 * passes run in parallel and drop their results.
 */
using System.Buffers.Binary;
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>Reading the dives of a large log book from their raw logs, against inflating those logs.</summary>
internal static class DecodeMeasure
{
    private const int Dives = 5_000;
    private const int DifferentDives = 50;
    private const int DiveNumberOffset = 2;

    public static Measure Create()
    {
        var swum = Enumerable.Range(0, DifferentDives).AsParallel().Select(Swim).ToArray();
        var logs = Enumerable.Range(0, Dives).Select(i => Renumber(swum[i % DifferentDives], i)).ToArray();
        var blobs = logs.AsParallel().AsOrdered().Select(log => log.ToCompressedByteArray()).ToArray();
        return new(
            "decode",
            Work: () => Parallel.ForEach(logs, log => RawDiveLogParserDecider.Decide(log).GetDiveLog(log)),
            Floor: () => Parallel.ForEach(blobs, blob => blob.FromCompressedByteArray()));
    }

    /// <summary>An hour on a reef.</summary>
    private static byte[] Swim(int number) => NativeLogWriter.Write(new SimulatedDive(new()
    {
        Computer = new(FinalLog.LORRIN_PRODUCT, 0x5A21C36F, 17, 35, "15302-01"),
        Number = number,
        Start = new(2026, 5, 3, 9, 0, 0),
        Water = new(Surface: 27, Bottom: 24),
        Route = [(0, 0), (3, 14 + number % 9), (20, 19), (35, 15 - number % 4), (50, 9), (55, 6)],
        Cylinders = [new(new(32, 0), 15, 210, "3F70A1", "T1")],
    }).Log);

    private static byte[] Renumber(byte[] log, int number)
    {
        // One simulated log serves 100 dives, so the number goes into a copy. Written in place,
        // all 100 would share one array and the last number.
        log = [.. log];
        BinaryPrimitives.WriteUInt16BigEndian(log.AsSpan(DiveNumberOffset), (ushort)number);
        return log;
    }
}
