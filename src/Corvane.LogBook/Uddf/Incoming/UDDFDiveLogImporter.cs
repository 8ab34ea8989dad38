using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Reads the dive of a UDDF document, without its samples and details.</summary>
internal static class UDDFDiveLogImporter
{
    public static DiveLog UddfToDiveLog(ReferencedUDDFDiveData dive)
    {
        var log = new DiveLog
        {
            // Older installations write the lowest float when they don't know it.
            ToldAverageDepth = dive.After.averagedepth is > 0 and var depth ? depth : null,
            ToldTankGases = dive.TankGases,
            ToldTankPressures = dive.TankPressures,
        };
        log.DiveLogHeader = UDDFDiveLogHeaderImporter.BuildHeader(log, dive);
        log.DiveLogFooter = BuildFooter(dive, log.DiveLogHeader);
        var (computer, product) = (dive.diveComputer, DeviceNotes.Of(dive.diveComputer).Read(UDDFNoteKeys.UDDFFinalLogProductNumber));
        var model = string.IsNullOrWhiteSpace(computer?.model) ? computer?.name : computer.model;
        log.FinalLog = new()
        {
            Product = product ?? FinalLog.UNKNOWN_PRODUCT,
            ModelNumberAscii = (product is null ? model : DiveLogProductUtil.GetModelNumberFromModelName(model)) ?? "",
        };
        // The oldest logs of one model have the serial number's bytes in reverse, and GetSerialNumber turns them round.
        var header = log.DiveLogHeader;
        if (DiveLogSerialNumberUtil.GetSerialNumber(log) != (uint)header.ComputerSerialNumber)
            header.ComputerSerialNumber = DiveLogSerialNumberUtil.ReverseSerial((uint)header.ComputerSerialNumber);
        // These figures are for dives without a profile. For others they are worked out from the samples later.
        var figures = log.InterpretedLogData;
        figures.AverageDepth = log.ToldAverageDepth ?? figures.AverageDepth;
        figures.MinTemp = UddfTemperatures.ToCelsius(dive.After.lowesttemperature) ?? figures.MinTemp;
        return log;
    }

    private static DiveLogFooter BuildFooter(ReferencedUDDFDiveData dive, DiveLogHeader header) => new()
    {
        Timestamp = header.Timestamp + (uint)dive.Duration,
        MaxDiveDepth = dive.GreatestDepth,
        DiveTimeInSeconds = (int)dive.Duration,
        CnsPercent = dive.EndCNS,
        InternalBatteryVoltage = header.InternalBatteryVoltage,
    };
}
