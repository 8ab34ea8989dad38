using System.Globalization;
using System.Text;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>
/// What a simulated dive computer remembers, and how it answers diagnostic messages (ISO 14229) about it. It knows the
/// commands that its model knows and refuses all others.
/// </summary>
internal sealed class DiagnosticServices(string folder, uint serialNumber, string model, int blockLength)
{
    public const byte TransferData = 0x36;

    private const int ReadValue = 0x22;
    private const int WriteValue = 0x2E;
    private const int RequestDownload = 0x34;
    private const int RequestUpload = 0x35;
    private const int TransferExit = 0x37;

    private const byte WrongLength = 0x13;
    private const byte WrongOrder = 0x24;
    private const byte OutOfRange = 0x31;
    private const byte WrongCounter = 0x73;

    private const byte CompressedFormat = 0x10;
    private const uint FirmwareAddress = 0x08000000;
    private const uint PictureAddress = 0x10000000;
    private const uint LargestImage = 16 << 20;

    private static readonly TimeSpan ListRests = TimeSpan.FromSeconds(3);

    private readonly ReceivedNotes _notes = new(folder, serialNumber);

    /// <summary>What it was told last, by data identifier, and its firmware and picture by memory address.</summary>
    private readonly Dictionary<uint, byte[]> _told = [];

    private SimulatedFaults _faults = new();
    private LogMemory _logs = LogMemory.Empty;
    private DiveList _list = new([]);
    private MemoryTransfer? _transfer;
    private long _lastRequest;

    /// <summary>It was bidden farewell, or starts anew with what it has taken.</summary>
    public bool IsDone { get; private set; }

    public void Begin(SimulatedFaults faults)
    {
        _faults = faults;
        _logs = LogMemory.Read(folder, serialNumber);
        _list = new(_logs.Logs);
        _transfer = null;
        IsDone = false;
    }

    /// <summary>None when the message wants no answer.</summary>
    public byte[]? Answer(byte[] request)
    {
        var asksForList = request is [RequestUpload, _, _, (byte)(ManifestRecord.QUILLET_MANIFEST_LOCATION >> 24), ..];
        if (!asksForList && request[0] is not (TransferData or TransferExit) || MachinePorts.Clock.GetElapsedTime(_lastRequest) > ListRests) _list.StartOver();
        _lastRequest = MachinePorts.Clock.GetTimestamp();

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

    private bool Knows(string command) => true;

    private byte[] Read(byte high, byte low)
    {
        var identifier = high << 8 | low;
        if (Value(identifier) is not { Length: > 0 } value) return Refuse(ReadValue, OutOfRange);
        if (_faults.WrongIdentifier) identifier ^= 1;
        _faults.WrongIdentifier = false;
        return new ReadDataByIdentifierResponse(identifier, value).DataGram;
    }

    private byte[]? Value(int identifier)
    {
        var newest = _logs.Logs is [var log, ..] ? log.Dive : null;
        var modelNumber = newest?.FinalLog.ModelNumberAscii.TrimEnd('\0') ?? "";
        return identifier switch
        {
            0x8010 => Text(DiveLogSerialNumberUtil.SerialNumberToHex(serialNumber)),
            0x8011 => Text($"v{newest?.DiveLogHeader.FirmwareVersion ?? 1} Loopbus"),
            0x8012 when Knows(nameof(IDeviceCommunicator.GetCurrentFirmwareLanguageAsync)) => [(byte)(newest?.DiveLogHeader.Language ?? 0)],
            0x8021 when Knows(nameof(IDeviceCommunicator.GetLogFormatTypeAsync)) => [(byte)_faults.LogSupport, (byte)_logs.Format, 0, 0, 0],
            0x8050 when Knows(nameof(IDeviceCommunicator.GetFWIDCodeAsync)) => FirmwareId(),
            0x8061 when Knows(nameof(IDeviceCommunicator.GetOemAsync)) => [(byte)(newest?.DiveLogHeader.Oem ?? 0)],
            ToldSetting.AirIntegration when Knows(nameof(IDeviceCommunicator.GetAIEnabledAsync)) => _told.TryGetValue(ToldSetting.AirIntegration, out var told) ? told : [0],
            0xA15E when Knows(nameof(IDeviceCommunicator.GetModelNumberAsciiAsync)) => Text(modelNumber[..(modelNumber.Length / 2)]),
            0xA15F when Knows(nameof(IDeviceCommunicator.GetModelNumberAsciiAsync)) => Text(modelNumber[(modelNumber.Length / 2)..]),
            _ => null,
        };
    }

    private static byte[] Text(string text) => Encoding.ASCII.GetBytes(text);

    private byte[]? FirmwareId() => DiveComputerFirmwareIds.ByModel.TryGetValue(model, out var id) ? Convert.FromHexString(id.Replace("-", "", StringComparison.Ordinal)) : null;

    private byte[]? Write(byte high, byte low, byte[] data)
    {
        var identifier = high << 8 | low;
        if (!ToldSetting.ByIdentifier.TryGetValue(identifier, out var setting) || !Knows(setting.Command)) return Refuse(WriteValue, OutOfRange);
        if (data.Length != setting.Length) return Refuse(WriteValue, WrongLength);

        _notes.Note(string.Create(CultureInfo.InvariantCulture, $"{identifier:X4} {Convert.ToHexString(data)} {setting.Meaning(data)}"));
        _told[(uint)identifier] = data;
        if (identifier == ToldSetting.RevertPicture) _told.Remove(PictureAddress);
        IsDone = identifier == ToldSetting.Farewell;
        return IsDone ? null : new WriteDataByIdentifierResponse(identifier).DataGram;
    }

    private byte[] Request(byte service, byte format, uint address, uint size)
    {
        _transfer = service == RequestDownload ? Incoming(address, size) : Outgoing(address, size, isCompressed: format == CompressedFormat);
        if (_transfer is null) return Refuse(service, OutOfRange);
        var longest = blockLength + 2;
        return [(byte)(service + 0x40), 0x20, (byte)(longest >> 8), (byte)longest];
    }

    private MemoryTransfer? Incoming(uint address, uint size) => address switch
    {
        _ when size > LargestImage => null,
        FirmwareAddress when Knows(nameof(IDeviceCommunicator.SendFirmwareUpdateAsync)) => new(address, new byte[size], isIncoming: true),
        PictureAddress when Knows(nameof(IDeviceCommunicator.SendStartupImageAsync)) => new(address, new byte[size], isIncoming: true),
        _ => null,
    };

    private MemoryTransfer? Outgoing(uint address, uint size, bool isCompressed)
    {
        if (size > LargestImage) return null;
        if (address == ManifestRecord.QUILLET_MANIFEST_LOCATION)
            return Knows(nameof(IDeviceCommunicator.GetManifestAsync)) ? new(address, _list.NextPage(), isIncoming: false) : null;

        if (Find(address) is not { } log) return null;
        var number = log.Dive.DiveLogHeader.DiveNumber;
        if (number == _faults.RefusedDive)
        {
            _faults.RefusedDive = 0;
            return null;
        }

        var content = isCompressed ? log.Compressed : log.Expand();
        if (number == _faults.CutDive)
        {
            _faults.CutDive = 0;
            content = [.. content.AsSpan(0, content.Length / 2), 0];
        }

        return new(address, isCompressed ? content : FilledUp(content, (int)size), isIncoming: false, isCompressed);
    }

    /// <summary>What an address of the log memory stands for. A dive's diagnostics are its log once more.</summary>
    private StoredLog? Find(uint address)
    {
        if (address == ManifestRecord.LOG_START_ADDRESS_BRENNIC)
            return Knows(nameof(IDeviceCommunicator.GetBrennicLogsAsync)) && _logs.Format == LogSupportedFormat.Brennic ? _logs.Logs[0] : null;

        var (start, command, isThere) = (address >> 28) switch
        {
            0x8 => (ManifestRecord.LOG_START_ADDRESS_QNF_WITH_FINALLOG, nameof(IDeviceCommunicator.GetSelectiveQnfLogAsync), _logs.Format == LogSupportedFormat.QuilletNativeFormat),
            0xB => (ManifestRecord.LOG_DIAGNOSTIC_START_ADDRESS, nameof(IDeviceCommunicator.GetSelectiveDiagnosticLogAsync), true),
            0xC => (ManifestRecord.LOG_START_ADDRESS_QUILLET, nameof(IDeviceCommunicator.GetSelectiveBrennicLogAsync), _logs.Format == LogSupportedFormat.BrennicLike),
            _ => (0u, "", false),
        };
        return isThere && Knows(command) ? _logs.Logs.FirstOrDefault(log => log.Address == address - start) : null;
    }

    /// <summary>As much as was asked for: behind the log lies erased memory.</summary>
    private static byte[] FilledUp(byte[] log, int size)
    {
        var memory = new byte[size];
        memory.AsSpan().Fill(0xFF);
        log.AsSpan(0, Math.Min(size, log.Length)).CopyTo(memory);
        return memory;
    }

    private byte[] Transfer(byte counter, byte[] data)
    {
        if (_transfer is null || !_transfer.IsIncoming && _transfer.IsWhole) return Refuse(TransferData, WrongOrder);
        if (!_transfer.IsNext(counter)) return Refuse(TransferData, WrongCounter);
        if (!_transfer.IsIncoming) return [TransferData + 0x40, counter, .. _transfer.Give(blockLength)];
        return _transfer.Take(data) ? [TransferData + 0x40, counter] : Refuse(TransferData, OutOfRange);
    }

    private byte[] EndTransfer()
    {
        if (_transfer is not { } transfer || transfer.IsIncoming && !transfer.IsWhole) return Refuse(TransferExit, WrongOrder);
        _transfer = null;
        if (transfer.IsIncoming)
        {
            _told[transfer.Address] = transfer.Content;
            _notes.Keep(transfer.Address == FirmwareAddress ? "firmware" : "picture", transfer.Content);
            IsDone = true;
        }

        return [TransferExit + 0x40];
    }
}
