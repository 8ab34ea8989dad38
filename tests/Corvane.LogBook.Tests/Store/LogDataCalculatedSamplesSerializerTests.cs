/*
 * Takes a dive's computed figures through their JSON text and back: SerializeDataToString makes
 * the text, and Read puts it in a log_data row for GetCalculatedSamplesFromLogData to parse.
 * Incomplete and broken texts are read the same way.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

public class LogDataCalculatedSamplesSerializerTests
{
    /// <summary>
    /// The values are chosen to expose lossy paths: -16_777_217 lies just past the range in which
    /// float holds every integer, so a detour through float would give -16_777_216, and NaN has no
    /// literal in standard JSON.
    /// </summary>
    public static TheoryData<DiveLogInterpretedLogData> Stored =>
    [
        new DiveLogInterpretedLogData(),
        new DiveLogInterpretedLogData
        {
            AverageDepth = 46.565094f, AverageTemp = -1.5f, MinTemp = 1e-7f, MaxTemp = 61, PeakEndGF99 = 35, LowestNDL = 30, MaxDecoObligation = 0.1f,
            AveloMaxPressure = 4_351, AveloMinBuoyancy = -16_777_217, AveloMaxBuoyancy = 900, AveloAverageBuoyancy = 120, AveloMinRMV = 7.25f, AveloMaxRMV = 21,
        },
        new DiveLogInterpretedLogData { AverageDepth = float.NaN },
    ];

    [Theory]
    [MemberData(nameof(Stored))]
    public void Figures_come_back_as_they_were(DiveLogInterpretedLogData figures)
        => Assert.Equivalent(figures, Read(LogDataCalculatedSamplesSerializer.SerializeDataToString(figures)));

    [Fact]
    public void What_the_text_lacks_is_zero()
    {
        var figures = Read("""{"AverageDepth":12.5,"MaxRMV":3}""")!;
        Assert.Equal((12.5f, 0f, 0), (figures.AverageDepth, figures.MinTemp, figures.AveloMinBuoyancy));
    }

    [Fact]
    public void A_damaged_text_tells_nothing()
    {
        using var log = new CapturedLog();
        Assert.Null(Read("""{"AverageDepth":12.5,"Aver"""));
        // A text cut off midway yields null and exactly one log line naming the serializer, not an
        // exception.
        Assert.Single(log.Lines, line => line.Contains("LogDataCalculatedSamplesSerializer", StringComparison.Ordinal));
    }

    private static DiveLogInterpretedLogData? Read(string json)
        => LogDataCalculatedSamplesSerializer.GetCalculatedSamplesFromLogData(new() { log_id = "1", calculated_values_from_samples = json });
}
