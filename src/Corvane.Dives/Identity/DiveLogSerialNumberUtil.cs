using System.Buffers.Binary;
using System.Globalization;

namespace Corvane.Dives;

/// <summary>
/// Serial numbers, and the two keys made from them: the dive key, which names a dive in this log book and in
/// the cloud, and the primary key, which names it across all of the maker's systems.
/// </summary>
public static class DiveLogSerialNumberUtil
{
    private const int FirstVersionWithPlainSerial = 10;

    public static uint GetSerialNumber(DiveLog diveLog)
    {
        var serial = diveLog.DiveLogHeader.ComputerSerialNumber;
        if (DiveLogMetaDataResolver.GetLogVersion(diveLog) >= FirstVersionWithPlainSerial) return (uint)serial;
        if (diveLog.FinalLog.Product == FinalLog.HESSIK_PRODUCT) return ReverseSerial((uint)serial);
        return serial >= 1 ? (uint)serial : diveLog.FinalLog.ComputerSerialNum;
    }

    public static string GetSerialString(DiveLog diveLog)
        => diveLog.DiveLogHeader.ComputerSerialString is { Length: > 0 } serial ? serial : GetSerialNumberToHex(diveLog);

    /// <summary>The serial number for the diver to read; none when the log doesn't name its dive computer.</summary>
    public static string? FindSerialString(DiveLog diveLog)
        => string.IsNullOrEmpty(diveLog.DiveLogHeader.ComputerSerialString) && GetSerialNumber(diveLog) == 0 ? null : GetSerialString(diveLog);

    public static string SerialNumberToHex(uint serialNumber) => serialNumber.ToString("X2", CultureInfo.InvariantCulture);

    public static string GetSerialNumberToHex(DiveLog diveLog) => SerialNumberToHex(GetSerialNumber(diveLog));

    public static uint ReverseSerial(uint serialNumber) => BinaryPrimitives.ReverseEndianness(serialNumber);

    public static string GetDiveID(DiveLog diveLog)
    {
        if (!string.IsNullOrEmpty(diveLog.DiveID)) return diveLog.DiveID;
        if (diveLog.FinalLog is null || diveLog.DiveLogHeader is null) return "-1";
        // The odd modulus and the missing separator must stay: all stored and synced keys are made so.
        return string.Create(CultureInfo.InvariantCulture, $"{GetSerialNumber(diveLog) % 0x0FFFFFFF}{diveLog.DiveLogHeader.Timestamp}");
    }

    public static string GetPrimaryKey(DiveLog diveLog)
    {
        if (GetSerialNumber(diveLog) == 0) return "Non-Corvane-Primary-Key";
        var header = diveLog.DiveLogHeader;
        return GetPrimaryKey(
            DiveLogMetaDataResolver.GetLogVersion(diveLog),
            header.ProductVersion,
            header.ComputerSerialNumber,
            header.DiveAutoIncValue,
            diveLog.FinalLog.Product,
            header.DiveNumber);
    }

    public static string GetPrimaryKey(int logVersion, int productVersion, long computerSerialNumber, int diveAutoIncValue, int product, int diveNumber)
    {
        var (model, serial, count) = logVersion >= FirstVersionWithPlainSerial
            ? (productVersion, computerSerialNumber, diveAutoIncValue)
            : (product, product == FinalLog.HESSIK_PRODUCT ? ReverseSerial((uint)computerSerialNumber) : computerSerialNumber, diveNumber);
        return string.Create(CultureInfo.InvariantCulture, $"{model:X2}-{serial:X8}-{count:X5}");
    }

    /// <summary>A transmitter's serial number as it is printed on the transmitter.</summary>
    public static string FormatAiSerialNumber(DiveLog diveLog, string? tankSerialNumber)
        => diveLog.FinalLog.Product == FinalLog.HESSIK_PRODUCT ? tankSerialNumber ?? "" : ReverseAIHexByteSerialNumber(tankSerialNumber);

    public static string ReverseAIHexByteSerialNumber(string? serialNumber)
    {
        serialNumber ??= "";
        if (serialNumber.Length % 2 == 0) return string.Concat(serialNumber.Chunk(2).Reverse().Select(pair => new string(pair)));
        LogManager.Trace($"ReverseHexByteSerialNumber Error: Failed substring(0,2) [{serialNumber[^1]}]", LogManager.LOGLEVEL.ERROR);
        return "";
    }
}
