using System.Buffers.Binary;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Partner;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.Partner;

public sealed class AveloPayloadTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly DiveLog _dive = StoredDives.Of(SampleDives.PartnerReef());

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void A_dive_is_written_as_the_partner_reads_it()
    {
        var header = _dive.DiveLogHeader;
        (header.SampleRateMs, header.Salinity, header.AveloTankSize) = (1_500, 1_000, 11.1f);
        var samples = _dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Take(3).ToArray();
        (samples[0].Depth, samples[0].WaterTemperature, samples[0].AveloPumpingStatus, samples[0].WAISensor0Pressure) = (3.5f, 21, 1, 3_000);
        (samples[1].WAISensor0Battery, samples[1].WAISensor0Pressure) = (0xF000, 2 * 0xFFF);

        var json = JObject.Parse(Write([samples[0], Reset(125), Reset(0), Reset(-5), samples[1], samples[2]]));

        Assert.Equal(
            "diveComputerId diveComputerType diveAppName diveAppVersion startTime interval diveId userId userName depthValuesMeter pressureValuesBar "
            + "waterTemperatureCelsius zeroEvents eventsDiagnostic options",
            string.Join(' ', json.Properties().Select(member => member.Name)));
        Assert.Equal(
            """{"bladderVolume":11.1,"additionalWeight":1.5,"bodyWeight":74.5,"waterType":"fresh","wetsuitBuoyancy":0.9,"wetsuitType":"CUSTOM"}""",
            json["options"]!.ToString(Newtonsoft.Json.Formatting.None));
        Assert.Equal(("5A21C36F", "Lorrin TX", 1, "id-1", "ines@example.org"),
            ($"{json["diveComputerId"]}", $"{json["diveComputerType"]}", (int)json["interval"]!, $"{json["userId"]}", $"{json["userName"]}"));
        Assert.All(["depthValuesMeter", "pressureValuesBar", "waterTemperatureCelsius", "eventsDiagnostic"], name => Assert.Equal(3, json[name]!.Count()));
        Assert.Equal((3.5f, 206.84f, -1f, 21, "PURGING"), (
            (float)json["depthValuesMeter"]![0]!, (float)json["pressureValuesBar"]![0]!, (float)json["pressureValuesBar"]![1]!,
            (int)json["waterTemperatureCelsius"]![0]!, $"{json["eventsDiagnostic"]![0]}"));
        Assert.Equal([125f], json["zeroEvents"]!.Values<float>());
    }

    [Fact]
    public void A_dive_whose_samples_cannot_be_read_is_not_sent_empty()
        => Assert.Throws<InvalidDataException>(() => Write([Reset(125)]));

    private string Write(IReadOnlyList<DiveLogSample> records)
    {
        using var session = new AccountSession(new("ines", new("ines") { Email = "ines@example.org", IdentityId = "id-1" }));
        return AveloPayloadAssembler.CreateAveloWebPayload(session, _dive, records);
    }

    /// <summary>The diver reset the buoyancy so many seconds after the start.</summary>
    private DiveLogSample Reset(int seconds)
    {
        var record = new byte[32];
        record[1] = 54;
        BinaryPrimitives.WriteUInt32BigEndian(record.AsSpan(4), (uint)(_dive.DiveLogHeader.Timestamp + seconds));
        return new() { RawBytes = record };
    }
}
