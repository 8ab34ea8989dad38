/*
 * Builds the JSON text of one dive from its header and its recorded samples, with depths in metres
 * and temperatures in Celsius whatever units the dive computer used. AveloUpload calls it for each
 * dive just before sending. An exception from here makes that dive count as failed, without a
 * request, while the other dives go on.
 */
using Corvane.Dives;
using Corvane.Dives.CoreParserUtilities;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Partner;

/// <summary>Writes a dive for the partner's service.</summary>
internal static class AveloPayloadAssembler
{
    /// <param name="records">All that the dive computer recorded, with the events among the samples.</param>
    /// <exception cref="InvalidDataException">There are no samples: without them the partner would take an empty dive for a whole one.</exception>
    public static string CreateAveloWebPayload(AccountSession session, DiveLog dive, IReadOnlyList<DiveLogSample> records)
    {
        var header = dive.DiveLogHeader;
        // Records with raw bytes are left out. Each list with a value per sample is made from this
        // one array, so the same index means the same moment in all of them; filtering one list
        // alone would shift it against the others.
        DiveLogSample[] samples = [.. records.Where(record => record.RawBytes is null)];
        if (samples.Length == 0) throw new InvalidDataException("The dive has no samples.");
        // The unit of the recorded temperatures is derived from the header's depth units.
        var units = Settings.ToTemperatureUnits(header.DepthUnitSystem);
        // Whole numbers drop their fraction: a sample rate of 2500 ms gives an interval of 2, and
        // 18.7 degrees become 18. ZeroEvents reads all records, not just the samples, and keeps
        // only times above 0. Without an identity in the session, the device's identifier stands
        // in as the user.
        return new AveloWebPayload
        {
            DiveComputerId = DiveLogSerialNumberUtil.GetSerialNumberToHex(dive),
            DiveComputerType = DiveLogProductUtil.FriendlyProductName(dive.FinalLog),
            StartTime = header.Timestamp,
            Interval = header.SampleRateMs / 1000,
            DiveId = DiveLogSerialNumberUtil.GetDiveID(dive),
            UserId = string.IsNullOrEmpty(session.IdentityId) ? Settings.DeviceUniqueIdentifier : session.IdentityId,
            UserName = session.Account.Config.Email,
            DepthValuesMeter = [.. samples.Select(sample => UnitConverter.ConvertDepth(sample.Depth, header.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC))],
            PressureValuesBar = [.. samples.Select(AveloUtil.GetUsableSamplePressureValue)],
            WaterTemperatureCelsius = [.. samples.Select(sample => (int)UnitConverter.ConvertTemperature(
                ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature), units, SettingDefinitions.TemperatureUnits.Celcius))],
            ZeroEvents = [.. records.Select(record => AveloUtil.GetBuoyancyResetTimepoint(dive, record)).Where(seconds => seconds > 0)],
            EventsDiagnostic = [.. samples.Select(sample => AveloUtil.AveloPumpstatusToString(sample.AveloPumpingStatus).ToUpperInvariant())],
            Options = new()
            {
                BladderVolume = header.AveloTankSize,
                AdditionalWeight = header.AveloAdditionalWeight,
                BodyWeight = header.AveloBodyWeight,
                WaterType = DiveLogEnvironmentUtils.IsSaltWater(header.Salinity) ? "salt" : "fresh",
                WetsuitBuoyancy = header.AveloExposureSuitBuoyancy,
            },
        }.ToJson();
    }
}
