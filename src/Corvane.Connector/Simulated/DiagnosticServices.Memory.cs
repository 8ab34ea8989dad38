/*
 * Moves whole pieces of memory in and out of the simulated computer. Request opens a transfer and
 * leaves it in _transfer, Transfer carries it on block by block, and EndTransfer closes it and
 * keeps what came in. Incoming and Outgoing decide by address, size, known commands and planned
 * faults whether there is a transfer at all; null becomes a refusal. The faults for files and
 * single dives are cleared once they strike, so a repeated request can succeed.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.Connector;

/// <content>Whole pieces of memory, which travel in blocks. The upper part of an address chooses what is meant.</content>
internal sealed partial class DiagnosticServices
{
    private const byte CompressedFormat = 0x10;
    /// <summary>
    /// The upper four bits say how many bytes of block length follow: 0x20 stands for two.
    /// </summary>
    private const byte LengthOfTwoBytes = 0x20;
    private const byte Accepted = 0;
    private const uint FirmwareAddress = 0x08000000;
    private const uint FirmwareSize = 0x100000;
    private const uint PictureAddress = 0x10000000;
    /// <summary>
    /// 16,777,216 bytes. A request for exactly that passes; one byte more is refused before memory
    /// is set aside for it.
    /// </summary>
    private const uint LargestPiece = 16 << 20;

    private byte[] Request(byte service, byte format, uint address, uint size)
    {
        // Replaces a transfer that is still open, even when the new request is refused. The format
        // counts only for uploads.
        _transfer = service == RequestDownload ? Incoming(address, size) : Outgoing(address, size, isCompressed: format == CompressedFormat);
        if (_transfer is null) return Refuse(service, OutOfRange);
        // The announced length includes the service byte and the counter ahead of the data. With a
        // blockLength of 256 it is 258, so a download is answered 74 20 01 02. The sum has to fit
        // into two bytes.
        var longest = blockLength + 2;
        return [(byte)(service + AnswerOffset), LengthOfTwoBytes, (byte)(longest >> 8), (byte)longest];
    }

    private MemoryTransfer? Incoming(uint address, uint size)
    {
        // Cleared before the address is looked at, so a request that would have failed anyway uses
        // the fault up, too.
        var isRefused = _faults.RefusesFile;
        _faults.RefusesFile = false;
        return address switch
        {
            _ when isRefused || size > LargestPiece => null,
            FirmwareAddress when Knows(nameof(IDeviceCommunicator.SendFirmwareUpdateAsync)) => new(address, new byte[size], isIncoming: true),
            PictureAddress when Knows(nameof(IDeviceCommunicator.SendStartupImageAsync)) => new(address, new byte[size], isIncoming: true),
            _ => null,
        };
    }

    private MemoryTransfer? Outgoing(uint address, uint size, bool isCompressed)
    {
        if (size > LargestPiece) return null;
        // NextPage moves the list on as soon as a page is asked for, whether or not its blocks are
        // fetched. The size asked for doesn't shorten the page.
        if (address == ManifestRecord.QUILLET_MANIFEST_LOCATION)
            return Knows(nameof(IDeviceCommunicator.GetManifestAsync)) ? new(address, _list.NextPage(), isIncoming: false) : null;

        if (Find(address) is not { } log) return null;
        if (isCompressed && log.Format == LogSupportedFormat.QuilletNativeFormat && _faults.LogSupport != LogSupportKind.Compressed) return null;
        var number = log.Dive.DiveLogHeader.DiveNumber;
        if (number == _faults.RefusedDive)
        {
            _faults.RefusedDive = null;
            return null;
        }

        var content = isCompressed ? log.Compressed : log.Expand();
        if (number == _faults.CutDive)
        {
            _faults.CutDive = null;
            // The first half and a zero byte: 100 bytes become 51. In a compressed log that zero
            // reads as its end.
            content = [.. content.AsSpan(0, content.Length / 2), 0];
        }
        else if (number == _faults.DamagedDive)
        {
            // Inverts up to 17 bytes around the middle: of 100 bytes, those at 42 to 58.
            _faults.DamagedDive = null;
            // Whatever stands there, the log behind it moves to other places.
            content = [.. content.Select((value, i) => Math.Abs(i - content.Length / 2) < 9 ? (byte)~value : value)];
        }

        // A compressed log goes out at its own length, whatever size was asked for; an expanded
        // one is brought to exactly that size.
        return new(address, isCompressed ? content : FilledUp(content, (int)size), isIncoming: false, isCompressed);
    }

    /// <summary>What an address of the log memory stands for. A dive's diagnostics are its log once more.</summary>
    private StoredLog? Find(uint address)
    {
        // Logs[0] exists here, since a memory without logs has the native format.
        if (address == ManifestRecord.LOG_START_ADDRESS_BRENNIC)
            return Knows(nameof(IDeviceCommunicator.GetBrennicLogsAsync)) && _logs.Format == LogSupportedFormat.Brennic ? _logs.Logs[0] : null;

        var (start, command, isThere) = (address >> 28) switch
        {
            0x8 => (ManifestRecord.LOG_START_ADDRESS_QNF_WITH_FINALLOG, nameof(IDeviceCommunicator.GetSelectiveQnfLogAsync), _logs.Format == LogSupportedFormat.QuilletNativeFormat),
            0xB => (ManifestRecord.LOG_DIAGNOSTIC_START_ADDRESS, nameof(IDeviceCommunicator.GetSelectiveDiagnosticLogAsync), true),
            0xC => (ManifestRecord.LOG_START_ADDRESS_QUILLET, nameof(IDeviceCommunicator.GetSelectiveBrennicLogAsync), _logs.Format == LogSupportedFormat.BrennicLike),
            _ => (0u, "", false),
        };
        // Only the address where a log begins finds it, not one further inside.
        return isThere && Knows(command) ? _logs.Logs.FirstOrDefault(log => log.Address == address - start) : null;
    }

    /// <summary>As much as was asked for: behind the log lies erased memory.</summary>
    private static byte[] FilledUp(byte[] log, int size)
    {
        // A log of 3 bytes read with size 5 gets two bytes of 0xFF behind it; a log longer than
        // size is cut.
        var memory = new byte[size];
        memory.AsSpan().Fill(0xFF);
        log.AsSpan(0, Math.Min(size, log.Length)).CopyTo(memory);
        return memory;
    }

    private byte[] Transfer(byte counter, byte[] data)
    {
        if (_transfer is null || !_transfer.IsIncoming && _transfer.IsWhole) return Refuse(TransferData, WrongOrder);
        // A refused counter leaves the transfer as it was, so the block that is due can still
        // follow.
        if (!_transfer.IsNext(counter)) return Refuse(TransferData, WrongCounter);
        if (!_transfer.IsIncoming) return [TransferData + AnswerOffset, counter, .. _transfer.Give(blockLength)];
        return _transfer.Take(data) ? [TransferData + AnswerOffset, counter] : Refuse(TransferData, OutOfRange);
    }

    private byte[] EndTransfer()
    {
        // Incoming memory must be complete, or the transfer stays open; outgoing memory may be
        // given up early.
        if (_transfer is not { } transfer || transfer.IsIncoming && !transfer.IsWhole) return Refuse(TransferExit, WrongOrder);
        _transfer = null;
        if (!transfer.IsIncoming) return [TransferExit + AnswerOffset];
        // Shares its dictionary with the written values. Their identifiers have 16 bits, so they
        // can't meet these addresses.
        _told[transfer.Address] = transfer.Content;
        _notes.Keep(transfer.Address == FirmwareAddress ? "firmware" : "picture", transfer.Content);
        // Goes through the notes because Begin reads the version back from there, also after a
        // restart of the program.
        if (transfer.Address == FirmwareAddress) _notes.Firmware = _firmware.Update(transfer.Content).ToString();
        IsDone = true;
        return [TransferExit + AnswerOffset, Accepted];
    }
}
