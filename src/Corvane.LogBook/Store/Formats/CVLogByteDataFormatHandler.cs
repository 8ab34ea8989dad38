using System.Globalization;
using System.Text;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>
/// Native logs. Two more data fields hold, as JSON, the facts told by the log's file name, and what came with the log.
/// Some older logs lack the computer's serial number or the date, which are then taken from these facts.
/// </summary>
internal sealed class CVLogByteDataFormatHandler() : DiveComputerLogHandler("cv-qnf")
{
    public override DiveLog? PopulateLogDataWithDataBytes(byte[] bytes, log_data row, object? otherData)
    {
        var facts = MetadataFactory.MakeMetaData(
            RawDiveLogDescriminator.WhatKindIsThis(bytes), row.file_name ?? "", DataService.CURRENT_DB_VERSION, hardwareType: "");
        row.data_bytes_2 = Encoding.UTF8.GetBytes(facts.ToJson());
        row.data_bytes_3 = Encoding.UTF8.GetBytes(otherData.ToJson());
        return base.PopulateLogDataWithDataBytes(bytes, row, otherData);
    }

    protected override void Complete(DiveLog dive, log_data row)
    {
        base.Complete(dive, row);
        var header = dive.DiveLogHeader;
        if (header.DiveNumber < 1) header.DiveNumber = (int)DiveLogFileNameUtils.GetDiveNumberFromFilename(row.file_name);
        if (header.Timestamp == 0 && dive.DiveLogFooter.Timestamp == 0)
            header.Timestamp = DiveLogFileNameUtils.GetDiveUnixTimestampFromFilename(row.file_name);
        if (dive.FinalLog.Product == FinalLog.UNKNOWN_PRODUCT && GetFact(row, "HARDWARE_TYPE_KEY") is { } hardwareType)
            dive.FinalLog.Product = DiveLogProductUtil.GetProductFromHardwareType(hardwareType);
        if (DiveLogSerialNumberUtil.GetSerialNumber(dive) != 0) return;

        var serial = long.Parse(GetFact(row, "SERIAL_NUMBER_KEY") ?? "0", CultureInfo.InvariantCulture);
        if (serial == 0) serial = DiveLogFileNameUtils.GetSerialNumberFromFileName(row.file_name);
        if (serial != 0) header.ComputerSerialNumber = serial;
    }

    private static string? GetFact(log_data row, string key)
        => row.data_bytes_2 is { } facts ? Encoding.UTF8.GetString(facts).FromJson<Dictionary<string, string>>()?.GetValueOrDefault(key) : null;
}
