/*
 * Sets the dive computer's clock, with SetTimeStyle and the current UTC offset choosing the route.
 * An offset that the firmware knows leads to SetUTCTime and its three writes; otherwise
 * SetTimeLegacy writes local time alone.
 */
namespace Corvane.DeviceProtocol;

/// <content>The dive computer's clock.</content>
public partial class LoopbusCommunicator
{
    public Task<DeviceResponse<bool>> SendSetTimeAsync(DateTime dateTime)
    {
        // This offset includes the summer hour, so the look-up sees +2 for Berlin in July. An
        // offset of 0 is in neither set and leads to local time.
        var offset = TimeZoneInfo.Local.GetUtcOffset(dateTime);
        return SetTimeStyle switch
        {
            SetTimeStyle.NotSupported => Task.FromResult(new DeviceResponse<bool> { ErrorCode = 402, ErrorMessage = "Time update unsupported." }),
            SetTimeStyle.HessikV6 when HessikSupportedTimezone.IsThisTimeZoneSupportedv6(offset) => SetUTCTime(dateTime),
            SetTimeStyle.HessikV7 when HessikSupportedTimezone.IsThisTimeZoneSupportedv7(offset) => SetUTCTime(dateTime),
            SetTimeStyle.NoTimezone or SetTimeStyle.HessikV6 or SetTimeStyle.HessikV7 => SetTimeLegacy(dateTime),
            _ => Task.FromResult(new DeviceResponse<bool> { ErrorCode = 401, ErrorMessage = "No way to set time." }),
        };
    }

    private Task<DeviceResponse<bool>> SetTimeLegacy(DateTime dateTime) => SendWDBIAsync(0x9030, BitBuddy.ToQuad(dateTime.ToLocalUnixTimeStamp()));

    /// <summary>The time, the zone's offset in winter, and whether it is summer. All are written even if one fails.</summary>
    private async Task<DeviceResponse<bool>> SetUTCTime(DateTime dateTime)
    {
        var isSummer = TimeZoneInfo.Local.IsDaylightSavingTime(dateTime);
        var standardOffset = HessikSupportedTimezone.GetStandardOffset(TimeZoneInfo.Local.GetUtcOffset(dateTime), isSummer);
        // The writes run one after another, in this order. A negative zone goes through int to
        // keep its two's complement: -3:30 is -210 minutes, sent as 0xFFFFFF2E.
        DeviceResponse<bool>[] written =
        [
            await SendWDBIAsync(0x9031, BitBuddy.ToQuad(dateTime.ToUnixTimeStamp())),
            await SendWDBIAsync(0x9032, BitBuddy.ToQuad((uint)(int)standardOffset.TotalMinutes)),
            await SendWDBIAsync(0x9033, BitBuddy.ToQuad(isSummer ? 1u : 0)),
        ];
        // The first failure is what the caller sees; writes that succeeded stay in place.
        return written.FirstOrDefault(result => !result.Success) ?? written[^1];
    }
}
