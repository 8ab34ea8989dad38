/*
 * Feeds the parsers logs that are cut off, lack records or are changed at random. An
 * InvalidDataException is an accepted outcome; any other exception fails the test, except for a
 * missing log, where ArgumentNullException is expected. Where a damaged log can still be read, the
 * tests compare its samples with the intact log or at least limit their number. Native logs
 * consist of 32-byte records that begin with their type, which is what the arithmetic here relies
 * on.
 */
using Corvane.TestKit;

namespace Corvane.Dives.Tests;

/// <summary>Damage fails with a clear error or leaves what was before it; it never makes up samples.</summary>
public class DamagedLogTests
{
    [Theory]
    [InlineData(7)]
    [InlineData(13)]
    [InlineData(17)]
    public void A_log_that_is_cut_off_anywhere_fails_or_ends_there(int version)
    {
        var dive = SampleDives.SidemountCave();
        dive.DiveLogHeader.LogVersion = version;
        // Every possible length is parsed from the start, so the time grows with the square of the
        // log's length. Eight samples keep that small.
        dive.DiveLogSamples = [.. dive.DiveLogSamples.Skip(60).Take(8)];
        var log = NativeLogWriter.Write(dive);
        var parser = new QuilletNativeLogParser(version);
        var whole = Depths(parser.GetDiveLog(log)).ToArray();
        using var quiet = new CapturedLog();
        for (var length = 0; length < log.Length; length++)
        {
            // Counts only complete records of type 0x01, as half a sample must not appear in the
            // result.
            var wholeSamples = Enumerable.Range(0, length / 32).Count(record => log[record * 32] == 0x01);
            try
            {
                var cut = parser.GetDiveLog(log[..length]);
                Assert.Equal(whole.Take(wholeSamples), Depths(cut));
                // Up to 127 missing bytes don't make a dive count as cut; from 128, the last four
                // records, they do.
                Assert.Equal(length <= log.Length - 128, cut.IsCut);
            }
            catch (InvalidDataException ex)
            {
                // Between two records a log may end.
                Assert.NotEqual(0, length % 32);
                // The message names the start of the broken record: a log of 70 bytes fails at
                // byte 64. The space after the number keeps 64 from matching 640.
                Assert.Contains($"byte {length / 32 * 32} ", ex.Message);
            }
        }
    }

    [Fact]
    public void A_log_that_lacks_its_closing_records_is_cut_too()
    {
        var log = NativeLogWriter.Write(SampleDives.UnderIce());
        // Drops the records of types 0x20 to 0x29 and keeps the order of the others.
        byte[] withoutClosing = [.. log.Chunk(32).Where(record => record[0] is < 0x20 or > 0x29).SelectMany(record => record)];
        var parser = RawDiveLogParserDecider.Decide(log);
        Assert.Equal((false, true), (parser.GetDiveLog(log)!.IsCut, parser.GetDiveLogInfo(withoutClosing)!.IsCut));
    }

    [Fact]
    public void An_extension_without_a_sample_fails()
        => Assert.Throws<InvalidDataException>(() => new QuilletNativeLogParser(17).GetDiveLog([0xE1, .. new byte[31]]));

    [Fact]
    public void No_log_at_all_is_no_empty_dive()
        => Assert.Throws<ArgumentNullException>(() => new QuilletNativeLogParser(17).GetDiveLog(null!));

    [Fact]
    public void A_ring_full_of_beginnings_has_an_end()
    {
        // Every four bytes look like the beginning of a dive that never ends, so the parser must
        // get past each of them and stop. The size is a ring of 131,072 bytes plus 128 more.
        byte[] block = [0xFF, 0xFF, 0x00, 0x01];
        var image = Enumerable.Repeat(block, 131_200 / block.Length).SelectMany(bytes => bytes).ToArray();
        Assert.Empty(BrennicStyleLogParser.GetDiveLogs(image));
        (image[^128], image[^127]) = (0xFF, 0xFD);
        Assert.Empty(BrennicStyleLogParser.SplitData(image));
    }

    [Fact]
    public void Whatever_is_damaged_fails_clearly_or_is_read()
    {
        byte[][] logs =
        [
            NativeLogWriter.Write(SampleDives.TrimixWreck()),
            NativeLogWriter.Write(SampleDives.SidemountCave()),
            NativeLogWriter.Write(SampleDives.Freedives()),
            NativeLogWriter.Write(SampleDives.PartnerReef()),
            MemoryImageWriter.WriteDive(SampleDives.LakeWeekend()[0]),
            MemoryImageWriter.WriteImage(SampleDives.LakeWeekend()),
        ];
        // The fixed seed makes a failure repeatable. All logs share the generator, so a new one in
        // the list changes the damage done to those after it.
        var random = new Random(1);
        using var quiet = new CapturedLog();
        foreach (var log in logs)
        {
            for (var i = 0; i < 250; i++) ReadOrFail(Damage(log, random));
        }
    }

    /// <summary>
    /// Entries with RawBytes are records kept as they are, not samples, so they have no depth to
    /// compare.
    /// </summary>
    private static IEnumerable<float> Depths(DiveLog dive) => dive.DiveLogSamples.Where(entry => entry.RawBytes is null).Select(sample => sample.Depth);

    private static void ReadOrFail(byte[] log)
    {
        try
        {
            var samples = RawDiveLogParserDecider.Decide(log) is BrennicStyleLogParser
                ? BrennicStyleLogParser.SplitData(log).Sum(piece => BrennicStyleLogParser.GetDiveLogs(piece).Sum(dive => dive.DiveLogSamples.Count))
                : RawDiveLogParserDecider.Decide(log).GetDiveLog(log)!.DiveLogSamples.Count;
            // Eight bytes are the least that a sample takes.
            Assert.InRange(samples, 0, log.Length / 8);
        }
        catch (InvalidDataException)
        {
        }
    }

    /// <summary>Another record type, another byte, a part that is missing, or one that comes twice.</summary>
    private static byte[] Damage(byte[] log, Random random)
    {
        // If from lies after to, the first case repeats a part: 100 and 40 bring bytes 40 to 99
        // twice. The result may be empty. The last case copies the log, since the changes below
        // are made in place and the log is used again.
        var (from, to) = (random.Next(log.Length), random.Next(log.Length));
        var damaged = random.Next(4) switch
        {
            0 => [.. log[..from], .. log[to..]],
            1 => log[..from],
            _ => [.. log],
        };
        for (var i = random.Next(4); i > 0 && damaged.Length > 0; i--)
        {
            var place = random.Next(damaged.Length);
            // Half of the changes hit the first byte of a 32-byte record, its type, which a random
            // place would seldom do.
            damaged[random.Next(2) == 0 ? place / 32 * 32 : place] = (byte)random.Next(256);
        }

        return damaged;
    }
}
