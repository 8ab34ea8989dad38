/*
 * Turns each command into reads and writes of numbered values in the dive computer. Reads go
 * through GetDataByRDBI and writes through SendWDBIAsync; both pass the request to _transport and
 * turn failures and refusals into error codes in a DeviceResponse. Commands share one link, so a
 * caller waits for one to end before it starts the next. The constructor subscribes to the link's
 * disconnect event, and Dispose ends that subscription.
 */
using System.Text;

namespace Corvane.DeviceProtocol;

/// <summary>The commands of a dive computer over its link, one request or a few for each.</summary>
public sealed partial class LoopbusCommunicator : IDeviceCommunicator, IDisposable
{
    private const int StartupLineLength = 22;

    private readonly IDeviceDataLink _deviceConnection;
    /// <summary>
    /// Null means that the model knows all commands, an empty list that it knows none.
    /// </summary>
    private readonly IReadOnlyList<string>? _supportedCommands;
    private readonly LoopbusTransport _transport;

    /// <param name="supportedCommands">The commands that the model knows, named as in <see cref="IDeviceCommunicator"/>; none for all.</param>
    /// <param name="targetAddress">The dive computer's own on its bus.</param>
    public LoopbusCommunicator(IDeviceDataLink deviceConnection, IReadOnlyList<string>? supportedCommands, SetTimeStyle setTimeStyle, int targetAddress)
    {
        _deviceConnection = deviceConnection;
        _supportedCommands = supportedCommands;
        SetTimeStyle = setTimeStyle;
        _transport = new(deviceConnection, targetAddress);
        deviceConnection.OnDeviceDisconnected += HandleDisconnected;
    }

    public event EventHandler<DisconnectResult>? OnDisconnected;

    public event EventHandler<TransferProgressEventArgs>? OnProgress;

    public SetTimeStyle SetTimeStyle { get; }

    /// <summary>
    /// The names must match exactly, including case. The command methods don't consult this, so a
    /// caller asks before sending.
    /// </summary>
    public bool SupportsCommand(string name) => _supportedCommands?.Contains(name) ?? true;

    public Task<DeviceResponse<string>> GetSerialNumberAsync() => GetDataByRDBI(0x8010, Encoding.Latin1.GetString);

    public Task<DeviceResponse<string>> GetFWIDCodeAsync() => GetDataByRDBI(0x8050, DiagnosticExtensions.ToHexString);

    /// <summary>
    /// The value is a switch for "off": 0x5A means disabled and anything else enabled.
    /// SendEnableAiAsync and SendDisableAiAsync write the same identifier and must keep to this.
    /// </summary>
    public Task<DeviceResponse<bool>> GetAIEnabledAsync() => GetDataByRDBI(0x9076, data => data[0] != 0x5A);

    public Task<DeviceResponse<bool>> SendEnableAiAsync() => SendWDBIAsync(0x9076, 0x00);

    public Task<DeviceResponse<bool>> SendDisableAiAsync() => SendWDBIAsync(0x9076, 0x5A);

    public Task<DeviceResponse<int>> GetCurrentFirmwareLanguageAsync() => GetDataByRDBI(0x8012, data => (int)data[0]);

    /// <summary>Some dive computers say it in two bytes, the first of which is 0.</summary>
    public Task<DeviceResponse<int>> GetOemAsync() => GetDataByRDBI(0x8061, data => (int)data.FirstOrDefault(part => part != 0));

    public Task<DeviceResponse<string>> GetCurrentFirmwareVersionStringAsync() => GetFirmwareVersion(text => text);

    /// <summary>
    /// Text without a readable number still counts as a success, with -1 as Data, so check the
    /// value as well as Success.
    /// </summary>
    public Task<DeviceResponse<int>> GetCurrentFirmwareVersionAsync() => GetFirmwareVersion(FirmwareVersionUtil.DCFirmwareVersionStringFormatToInt);

    /// <summary>
    /// The second byte holds the format, hence the minimum of 2. 0x90 is reported as BrennicLike;
    /// other values are cast as they are and may match no name in the enum.
    /// </summary>
    public Task<DeviceResponse<LogSupportedFormat>> GetLogFormatTypeAsync()
        => GetDataByRDBI(0x8021, data => data[1] == 0x90 ? LogSupportedFormat.BrennicLike : (LogSupportedFormat)data[1], shortest: 2, "log format");

    /// <summary>How the dive computer hands out its logs, and from where.</summary>
    public Task<DeviceResponse<QuerySupportedLogFormatResult>> QueryLogUploadSupport() => GetDataByRDBI(0x8021, data =>
    {
        Logger.Debug("LogUploadSupported " + data.ToHexString());
        // The first byte is the kind and the next four the address. A reply shorter than five
        // bytes has no full address and gives 0.
        return new QuerySupportedLogFormatResult((LogSupportKind)data[0], data.Length < 5 ? 0 : BitBuddy.ToUint(data, 1, 4));
    });

    public async Task<DeviceResponse<string>> GetModelNumberAsciiAsync()
    {
        // The model number is stored in two halves under neighbouring identifiers. If either read
        // fails, its error is returned and no partial number is given.
        var first = await GetDataByRDBI(0xA15E, Encoding.Latin1.GetString);
        if (!first.Success) return first;
        var second = await GetDataByRDBI(0xA15F, Encoding.Latin1.GetString);
        if (second.Success) second.Data = first.Data + second.Data;
        return second;
    }

    public async Task<DeviceResponse<bool>> SendUpdateStartupTextAsync(string line1, string line2)
    {
        // Latin-1 has no code above 0xFF and would put another character in its place. The check
        // covers the full lines, even what is cut off below.
        if (line1.Concat(line2).Any(character => character > 0xFF))
            return new() { ErrorCode = LinkStatusCode.COMMAND_FORMAT_ERROR, ErrorMessage = "The dive computer can't show some of these characters." };

        // The text is the owner's: often a name and a telephone number.
        Logger.Info($"LoopbusCommunicator: Startup Text of {line1.Length} and {line2.Length} characters");
        // Each line has a fixed field of 22 bytes: the first at 0, the second at 22. Longer lines
        // are cut and shorter ones leave zeros, so "ANNA" fills bytes 0 to 3 and bytes 4 to 21
        // stay 0.
        var text = new byte[2 * StartupLineLength];
        Encoding.Latin1.GetBytes(line1.AsSpan(0, Math.Min(line1.Length, StartupLineLength)), text);
        Encoding.Latin1.GetBytes(line2.AsSpan(0, Math.Min(line2.Length, StartupLineLength)), text.AsSpan(StartupLineLength));
        return await SendWDBIAsync(0x9010, text);
    }

    public Task<DeviceResponse<bool>> SendRevertStartupImageAsync() => SendWDBIAsync(0x9012, 0x00);

    public Task<DeviceResponse<bool>> SendSpeedBoostAsync()
    {
        Logger.Info("LoopbusCommunicator: Speed Boost");
        return SendWDBIAsync(0x9100, 0x01);
    }

    public async Task<DeviceResponse<bool>> SendGracefulDisconnectAsync()
    {
        // No reply is awaited, as the dive computer gives none. The result is a success whatever
        // the send reports.
        await _transport.SendWDBIWithoutResponseAsync(0x9020, [0x01]);
        return new() { Success = true, Data = true };
    }

    /// <summary>The link stays open: closing it is up to who opened it.</summary>
    public void Dispose()
    {
        // Without this the link would keep a reference to this object and go on calling it. Of the
        // links, only a DataLinkKeepAlive is disposed here.
        _deviceConnection.OnDeviceDisconnected -= HandleDisconnected;
        (_deviceConnection as DataLinkKeepAlive)?.Dispose();
    }

    private void HandleDisconnected(object? link, string deviceId) => OnDisconnected.Raise(this, new DisconnectResult());

    private Task<DeviceResponse<T>> GetFirmwareVersion<T>(Func<string, T> read)
        => GetDataByRDBI(0x8011, data => read(Encoding.ASCII.GetString(data)), shortest: 3, "version");

    /// <summary>
    /// Runs read only on data of at least the shortest length, so a reader that indexes further
    /// must raise that minimum: data[1] needs 2. Code 1 means that the dive computer refused, 5
    /// that its answer was too short; link errors pass through unchanged.
    /// </summary>
    private async Task<DeviceResponse<T>> GetDataByRDBI<T>(int identifier, Func<byte[], T> read, int shortest = 1, string what = "data")
    {
        var reply = await _transport.SendRDBIAsync(identifier);
        if (!reply.Success) return new DeviceResponse<T>().PropagateErrorFrom(reply);
        if (reply.NegativeResponse is not null) return new() { ErrorCode = 1, ErrorMessage = "RDBI not supported" };
        var data = reply.Response!.DataRecords;
        return data.Length >= shortest
            ? new() { Success = true, Data = read(data) }
            : new() { ErrorCode = 5, ErrorMessage = "Message not long enough to extract " + what };
    }

    /// <summary>
    /// A refusal puts the service and the reason into the message in hexadecimal, so a reason of 49
    /// reads as 31.
    /// </summary>
    private async Task<DeviceResponse<bool>> SendWDBIAsync(int identifier, params byte[] data)
    {
        var reply = await _transport.SendWDBIAsync(identifier, data);
        if (!reply.Success) return new DeviceResponse<bool>().PropagateErrorFrom(reply);
        return reply.NegativeResponse is { } refusal
            ? new() { ErrorCode = 1, ErrorMessage = $"Negative Response from dive computer. {refusal.RequestServiceId:X}:{refusal.ResponseCode:X}" }
            : new() { Success = true, Data = true };
    }
}
