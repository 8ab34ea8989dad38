/*
 * Answers diagnostic requests from the log files of one serial number. Begin loads the logs,
 * firmware and faults of a session and has to come before Answer, which picks the handler by the
 * first byte and the length of the request. Reads compute their value on the spot, writes are
 * stored in _told and noted on disk, and memory requests run through _transfer. A handler refuses
 * what the model's command list lacks. IsDone tells the caller that the session is over.
 */
using System.Globalization;
using System.Text;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>
/// What a simulated dive computer remembers, and how it answers diagnostic messages (ISO 14229) about it. It knows the
/// commands that its model knows and refuses all others.
/// </summary>
/// <param name="model">Its firmware's.</param>
/// <param name="name">By which the application knows its commands.</param>
internal sealed partial class DiagnosticServices(string folder, uint serialNumber, string model, string name, int blockLength)
{
    public const byte TransferData = 0x36;

    private const int ReadValue = 0x22;
    private const int WriteValue = 0x2E;
    private const int RequestDownload = 0x34;
    private const int RequestUpload = 0x35;
    private const int TransferExit = 0x37;
    /// <summary>
    /// Added to a request's service byte in a positive answer: 0x36 is answered with 0x76.
    /// </summary>
    private const int AnswerOffset = 0x40;

    private const byte WrongLength = 0x13;
    private const byte WrongOrder = 0x24;
    private const byte OutOfRange = 0x31;
    private const byte WrongCounter = 0x73;

    /// <summary>
    /// Both the value under 0x8000 and part of another identifier: the name is read under 0x8100 +
    /// 1 = 0x8101.
    /// </summary>
    private const byte BusId = 1;
    private const byte Manufacturer = 5;

    /// <summary>
    /// After a longer silence the list of dives begins again at its first page.
    /// </summary>
    private static readonly TimeSpan ListRests = TimeSpan.FromSeconds(3);

    /// <summary>
    /// A name without a model entry gets the full list, so no command is refused for being unknown.
    /// </summary>
    private readonly IReadOnlyList<string> _commands = DiveComputerModels.Get(name)?.Commands ?? SupportedCommandsByDC.FullCommandList;

    /// <summary>Whether the dive computer answers the oldest requests, too, as all of the first generation do.</summary>
    private readonly bool _isOnBus = name != DiveComputersConstId.Lorrin;
    private readonly ReceivedNotes _notes = new(folder, serialNumber);

    /// <summary>What it was told last, by data identifier, and its firmware and picture by memory address.</summary>
    private readonly Dictionary<uint, byte[]> _told = [];

    private SimulatedFaults _faults = new();
    private LogMemory _logs = LogMemory.Empty;
    private DiveList _list = new([]);
    private SimulatedFirmware _firmware = new(1, 0);
    /// <summary>
    /// Null while no transfer is open.
    /// </summary>
    private MemoryTransfer? _transfer;
    private long _lastRequest;

    /// <summary>It was bidden farewell, or starts anew with what it has taken.</summary>
    public bool IsDone { get; private set; }

    /// <summary>
    /// Reads the folder anew, so files added since the last session count. What is in _told stays,
    /// and so outlives the session.
    /// </summary>
    public void Begin(SimulatedFaults faults)
    {
        _faults = faults;
        _logs = LogMemory.Read(folder, serialNumber);
        _list = new(_logs.Logs);
        // The newest dive tells the firmware only provisionally: a readable note of a later update
        // overrides it in the next step. With neither, the firmware stays what it was, at first
        // version 1.
        if (_logs.Logs is [{ Dive.DiveLogHeader: var newest }, ..]) _firmware = new(newest.FirmwareVersion, newest.Language);
        _firmware = _firmware.Read(_notes.Firmware) ?? _firmware;
        _transfer = null;
        IsDone = false;
    }

    /// <summary>None when the message wants no answer.</summary>
    public byte[]? Answer(byte[] request)
    {
        // Byte 3 is the first of the address, behind service, format and lengths. It alone is
        // compared, which is enough to tell the list from the logs.
        var asksForList = request is [RequestUpload, _, _, (byte)(ManifestRecord.QUILLET_MANIFEST_LOCATION >> 24), ..];
        // Needs a request of at least one byte.
        var goesOn = asksForList || request[0] is TransferData or TransferExit;
        // Fetching a page takes an upload request, its blocks and an exit, and none of these may
        // reset the list, or the second page would be the first again. A request of another kind,
        // such as reading a value, does reset it.
        if (!goesOn || MachinePorts.Clock.GetElapsedTime(_lastRequest) > ListRests) _list.StartOver();
        _lastRequest = MachinePorts.Clock.GetTimestamp();

        // In a memory request the low half of the lengths byte counts the address bytes and the
        // high half the size bytes. With 0x34, four bytes of address and three of size must
        // follow, seven in all. A request that fits no pattern, an unknown service included, is
        // refused for its length.
        return request switch
        {
            [ReadValue, var high, var low] => Read(high, low),
            [WriteValue, var high, var low, .. var data] => Write(high, low, data),
            [RequestDownload or RequestUpload, var format, var lengths, .. var range] when range.Length == (lengths & 0xF) + (lengths >> 4) => Request(
                request[0],
                format,
                BitBuddy.ToUint(range, 0, lengths & 0xF),
                BitBuddy.ToUint(range, lengths & 0xF, lengths >> 4)),
            [TransferData, var counter, .. var data] => Transfer(counter, data),
            [TransferExit] => EndTransfer(),
            _ => Refuse(request[0], WrongLength),
        };
    }

    private static byte[] Refuse(int service, byte code) => new NegativeResponse(service, code).DataGram;

    private bool Knows(string command) => _commands.Contains(command);

    private byte[] Read(byte high, byte low)
    {
        var identifier = high << 8 | low;
        // An empty value is refused like an unknown one. Without logs, for example, the model
        // number is empty and both its halves are refused.
        if (Value(identifier) is not { Length: > 0 } value) return Refuse(ReadValue, OutOfRange);
        // Flips the lowest bit, so that a question for 0x8010 is answered as 0x8011. It happens
        // once, and a refused read before it doesn't use it up.
        if (_faults.WrongIdentifier) identifier ^= 1;
        _faults.WrongIdentifier = false;
        return new ReadDataByIdentifierResponse(identifier, value).DataGram;
    }

    /// <summary>
    /// Null when the identifier is unknown or the model lacks the command that reads it; Read turns
    /// that into a refusal.
    /// </summary>
    private byte[]? Value(int identifier)
    {
        var newest = _logs.Logs is [var log, ..] ? log.Dive : null;
        // Told in two halves under 0xA15E and 0xA15F, the second taking the odd character: "ABC12"
        // gives "AB" and "C12".
        var modelNumber = newest?.FinalLog.ModelNumberAscii.TrimEnd('\0') ?? "";
        // The time under 0x9030 is the local wall clock counted in seconds from 1970 without
        // regard to the zone: noon is sent as noon wherever the computer is.
        return identifier switch
        {
            0x8000 when _isOnBus => [BusId],
            0x8100 + BusId when _isOnBus => [Manufacturer, .. Text(name)],
            0x8010 => Text(DiveLogSerialNumberUtil.SerialNumberToHex(serialNumber)),
            0x8011 => Text(name == DiveComputersConstId.Brennic ? $"v{_firmware.Version:D2}" : $"v{_firmware.Version} Loopbus"),
            0x8012 when Knows(nameof(IDeviceCommunicator.GetCurrentFirmwareLanguageAsync)) => [(byte)_firmware.Language],
            0x8020 when _isOnBus => [1, .. BitBuddy.ToQuad(FirmwareAddress), .. BitBuddy.ToQuad(FirmwareSize)],
            0x8021 when Knows(nameof(IDeviceCommunicator.GetLogFormatTypeAsync)) => [(byte)_faults.LogSupport, (byte)_logs.Format, 0, 0, 0, .. WholeMemorySize()],
            0x8050 when Knows(nameof(IDeviceCommunicator.GetFWIDCodeAsync)) => FirmwareId(),
            0x8061 when _isOnBus => [(byte)(newest?.DiveLogHeader.Oem ?? 0)],
            // 320 × 240 pixels of 16 bits.
            0x9011 when Knows(nameof(IDeviceCommunicator.SendStartupImageAsync)) => [1, 0x01, 0x40, 0x00, 0xF0, SplashScreenHelper.SixteenBitFormat],
            0x9030 when _isOnBus => BitBuddy.ToQuad((uint)(MachinePorts.Clock.GetLocalNow().DateTime - DateTime.UnixEpoch).TotalSeconds),
            ToldSetting.AirIntegration when Knows(nameof(IDeviceCommunicator.GetAIEnabledAsync))
                => _told.TryGetValue(ToldSetting.AirIntegration, out var told) ? told : [ToldSetting.AirIntegrationState(isOn: !_faults.AirIntegrationIsOff)],
            0xA15E when Knows(nameof(IDeviceCommunicator.GetModelNumberAsciiAsync)) => Text(modelNumber[..(modelNumber.Length / 2)]),
            0xA15F when Knows(nameof(IDeviceCommunicator.GetModelNumberAsciiAsync)) => Text(modelNumber[(modelNumber.Length / 2)..]),
            _ => null,
        };
    }

    /// <summary>Only computers that give all dives in one piece tell it.</summary>
    private byte[] WholeMemorySize() => _logs.Format == LogSupportedFormat.Brennic ? BitBuddy.ToQuad((uint)_logs.Logs[0].Expand().Length) : [];

    private static byte[] Text(string text) => Encoding.ASCII.GetBytes(text);

    /// <summary>
    /// The model's first identifier as bytes: one written "12-AB" becomes 12 AB. Null for a model
    /// without an entry or identifiers.
    /// </summary>
    private byte[]? FirmwareId() => DiveComputerModels.Get(model)?.FirmwareIds is [var id, ..] ? Convert.FromHexString(id.Replace("-", "", StringComparison.Ordinal)) : null;

    private byte[]? Write(byte high, byte low, byte[] data)
    {
        var identifier = high << 8 | low;
        // Settings are checked before the data's length, and nothing is noted or stored until both
        // checks have passed.
        if (!ToldSetting.ByIdentifier.TryGetValue(identifier, out var setting) || !Knows(setting.Command)) return Refuse(WriteValue, OutOfRange);
        if (data.Length != setting.Length) return Refuse(WriteValue, WrongLength);

        _notes.Note(string.Create(CultureInfo.InvariantCulture, $"{identifier:X4} {Convert.ToHexString(data)} {setting.Meaning(data)}"));
        // Value gives the air integration setting back from here, ahead of what the faults say.
        _told[(uint)identifier] = data;
        // Forgets the picture that EndTransfer stored under its memory address.
        if (identifier == ToldSetting.RevertPicture) _told.Remove(PictureAddress);
        IsDone = identifier == ToldSetting.Farewell;
        // A farewell gets no answer: null tells the caller to send nothing.
        return IsDone ? null : new WriteDataByIdentifierResponse(identifier).DataGram;
    }
}
