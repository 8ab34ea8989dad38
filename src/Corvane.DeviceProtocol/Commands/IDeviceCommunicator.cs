namespace Corvane.DeviceProtocol;

/// <summary>The commands that a connected dive computer understands. One at a time: the next begins when the last has ended.</summary>
public interface IDeviceCommunicator
{
    /// <summary>Comes from any thread.</summary>
    event EventHandler<DisconnectResult>? OnDisconnected;

    /// <summary>Comes from any thread.</summary>
    event EventHandler<TransferProgressEventArgs>? OnProgress;

    /// <summary>Whether the model knows the command, named as in this interface.</summary>
    bool SupportsCommand(string name);

    /// <summary>Hexadecimal digits.</summary>
    Task<DeviceResponse<string>> GetSerialNumberAsync();

    /// <summary>Names the kind of firmware, such as "02-0A".</summary>
    Task<DeviceResponse<string>> GetFWIDCodeAsync();

    Task<DeviceResponse<bool>> GetAIEnabledAsync();

    /// <summary>The farewell: the dive computer ends the connection without an answer.</summary>
    Task<DeviceResponse<bool>> SendGracefulDisconnectAsync();

    /// <summary>48 records of the list of dives, newest first; the next call brings the next, older ones.</summary>
    Task<DeviceResponse<byte[]>> GetManifestAsync();

    Task<DeviceResponse<byte[]>> GetSelectiveBrennicLogAsync(uint address, uint size);

    /// <summary>Compressed, if the dive computer can.</summary>
    Task<DeviceResponse<byte[]>> GetSelectiveQnfLogAsync(uint address, uint size);

    Task<DeviceResponse<byte[]>> GetSelectiveDiagnosticLogAsync(uint address, uint size);

    /// <summary>The version's word, a space, the kind of firmware.</summary>
    Task<DeviceResponse<string>> GetCurrentFirmwareVersionStringAsync();

    Task<DeviceResponse<int>> GetCurrentFirmwareLanguageAsync();

    Task<DeviceResponse<int>> GetOemAsync();

    Task<DeviceResponse<bool>> SendUpdateStartupTextAsync(string line1, string line2);

    Task<DeviceResponse<bool>> SendRevertStartupImageAsync();

    /// <param name="progressBar">Gets the bytes sent and all bytes, before each block.</param>
    Task<DeviceResponse<bool>> SendStartupImageAsync(byte[] imageBytes, Action<int, int>? progressBar = null);

    /// <param name="progress">Gets the bytes sent and all bytes, before each block.</param>
    Task<UploadFirmwareResult> SendFirmwareUpdateAsync(byte[] firmwareBytes, Action<int, int>? progress = null);

    Task<DeviceResponse<bool>> SendSpeedBoostAsync();

    Task<DeviceResponse<bool>> SendSetTimeAsync(DateTime dateTime);

    Task<DeviceResponse<bool>> SendEnableAiAsync();

    Task<DeviceResponse<bool>> SendDisableAiAsync();

    Task<DeviceResponse<LogSupportedFormat>> GetLogFormatTypeAsync();

    Task<DeviceResponse<string>> GetModelNumberAsciiAsync();

    /// <summary>The whole memory of a dive computer of the oldest kind.</summary>
    Task<DeviceResponse<byte[]>> GetBrennicLogsAsync(bool compressed);
}
