/*
 * Turns each request to an older dive computer into a ConnectorCommand. The general factories take
 * numbers and texts, and the named ones call them with a fixed identifier or address. Parse goes
 * through the general ones too, so a line that it reads and a direct call give equal commands.
 */
using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <content>Everything that is asked of older dive computers. Addresses and sizes are hexadecimal texts.</content>
public partial record ConnectorCommand
{
    /// <summary>The way to all other devices on the bus.</summary>
    public const int GATEWAY_DEVICE_ID = 128;

    /// <summary>The dive computer itself.</summary>
    public const int HANDSET_DEVICE_ID = 1;

    /// <summary>
    /// Hexadecimal, so UploadCompressed makes 0x10 of it: 1 in the high half, where a memory
    /// request has its compression, and 0 in the low one.
    /// </summary>
    public const string DEFAULT_COMPRESSION_FORMAT = "10";

    /// <summary>So many characters a line of the start-up text has.</summary>
    public const int STARTUP_LINE_LENGTH = 22;

    /// <summary>
    /// The device comes last here but first in the record and in the line. Both are int, so the
    /// compiler won't notice a swap.
    /// </summary>
    public static ConnectorCommand RDBI(int dataID, int deviceId) => new RDBICommand(deviceId, dataID);

    public static ConnectorCommand WDBI(int dataID, string byteList, int deviceId) => new WDBICommand(deviceId, dataID, byteList);

    public static ConnectorCommand UDS(string byteList, int deviceId) => new UDSCommand(deviceId, byteList);

    public static ConnectorCommand Upload(string memAddress, string memSize, string filepath, int deviceId)
        => new UploadCommand(deviceId, Hexadecimal(memAddress), Hexadecimal(memSize), filepath);

    /// <summary>
    /// Of a longer format the lowest eight bits remain: "110" gives 0x10, as "10" does.
    /// </summary>
    public static ConnectorCommand UploadCompressed(string memAddress, string memSize, string filepath, string format, int deviceId)
        => new UploadCompressedCommand(deviceId, Hexadecimal(memAddress), Hexadecimal(memSize), filepath, unchecked((byte)Hexadecimal(format)));

    public static ConnectorCommand Download(string memAddress, string filepath, int deviceId) => new DownloadCommand(deviceId, Hexadecimal(memAddress), filepath);

    public static ConnectorCommand DeviceList(int deviceId) => new(deviceId, CommandType.DEVICELIST);

    public static ConnectorCommand ReadSerialNumber(int deviceId) => RDBI(0x8010, deviceId);

    /// <summary>Its response begins with a <see cref="LogSupportKind"/>.</summary>
    public static ConnectorCommand ReadLogSupport(int deviceId) => RDBI(0x8021, deviceId);

    public static ConnectorCommand ReadOemCommand(int deviceId) => RDBI(0x8061, deviceId);

    public static ConnectorCommand ReadTime(int deviceId) => RDBI(0x9030, deviceId);

    public static ConnectorCommand CheckStartupImageSupported(int deviceId) => RDBI(0x9011, deviceId);

    public static ConnectorCommand CheckIfAiNeedsToBeEnabled(int deviceId) => RDBI(0x9076, deviceId);

    public static ConnectorCommand GracefulExit(int deviceId) => WDBI(0x9020, "00", deviceId);

    public static ConnectorCommand RevertStartupImage(int deviceId) => WDBI(0x9012, "00", deviceId);

    public static ConnectorCommand EnableAi(int deviceId) => WDBI(0x9076, "00", deviceId);

    public static ConnectorCommand CheckSpeedBoostSupported(int deviceId) => WDBI(0x9100, "1", deviceId);

    /// <summary>
    /// The blank between the two texts keeps the last byte of the first line apart from the first
    /// byte of the second.
    /// </summary>
    public static ConnectorCommand UpdateStartupText(string line1, string line2, int deviceId) => WDBI(
        0x9010,
        $"{DcMessageParser.StringToPaddedHexString(line1, STARTUP_LINE_LENGTH)} {DcMessageParser.StringToPaddedHexString(line2, STARTUP_LINE_LENGTH)}",
        deviceId);

    /// <param name="dateTime">What the diver's clock shows.</param>
    public static ConnectorCommand SetTime(DateTime dateTime, int deviceId) => WDBI(0x9030, DcMessageParser.SystemTimestampToWdbi(SecondsSince1970(dateTime)), deviceId);

    /// <summary>
    /// ToUniversalTime takes a time of unspecified kind for local. A result before 1970 becomes 0:
    /// 00:30 on 1 January 1970, one hour ahead of UTC, would otherwise give -1800.
    /// </summary>
    public static ConnectorCommand SetUniversalTimeCoordinated(DateTime dateTime, int deviceId)
        => WDBI(0x9031, DcMessageParser.SystemTimestampToWdbi(Math.Max(0, SecondsSince1970(dateTime.ToUniversalTime()))), deviceId);

    /// <param name="standardOffset">Whether it is summer is told apart.</param>
    public static ConnectorCommand SetTimeZone(TimeSpan standardOffset, int deviceId)
        => WDBI(0x9032, DcMessageParser.SystemTimeZoneToWdbi((int)standardOffset.TotalMinutes), deviceId);

    public static ConnectorCommand SetDaylightSavings(bool isDaylightSavingTime, int deviceId)
        => WDBI(0x9033, DcMessageParser.SystemTimestampToWdbi(isDaylightSavingTime ? 1 : 0), deviceId);

    public static ConnectorCommand UpdateStartupImage(string imagePath, int deviceId) => Download("10000000", imagePath, deviceId);

    /// <summary>
    /// Takes no "0x" in front, and throws on an empty text or a number beyond 32 bits.
    /// </summary>
    private static uint Hexadecimal(string digits) => uint.Parse(digits, NumberStyles.HexNumber, CultureInfo.InvariantCulture);

    /// <summary>
    /// Subtraction ignores the kind of both times, so this counts what the clock shows: 01:00 on 1
    /// January 1970 gives 3600 in any time zone, and whoever needs UTC converts first. Floor rounds
    /// down before 1970 as well: half a second earlier gives -1, where the cast alone would give 0.
    /// </summary>
    private static long SecondsSince1970(DateTime time) => (long)Math.Floor((time - DateTime.UnixEpoch).TotalSeconds);
}
