using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Makes a dive of a UDDF document, without samples and details.</summary>
internal static class UDDFDiveLogImporter
{
    public static DiveLog UddfToDiveLog(ReferencedUDDFDiveData dive)
    {
        var log = new DiveLog
        {
            // Older installations write the lowest float when they don't know it.
            ToldAverageDepth = dive.After.averagedepth is > 0 and var depth ? depth : null,
            ToldTankGases = dive.TankGases,
        };
        log.DiveLogHeader = UDDFDiveLogHeaderImporter.BuildHeader(log, dive);
        log.DiveLogFooter = BuildFooter(dive, log.DiveLogHeader);
        log.FinalLog = new()
        {
            Product = (int)(DeviceNotes.Of(dive.diveComputer).Read(UDDFNoteKeys.UDDFFinalLogProductNumber) ?? FinalLog.UNKNOWN_PRODUCT),
            ModelNumberAscii = DiveLogProductUtil.GetModelNumberFromModelName(dive.diveComputer?.model),
        };
        if (log.FinalLog.Product == FinalLog.UNKNOWN_PRODUCT)
            log.FinalLog.OtherModel = string.IsNullOrWhiteSpace(dive.diveComputer?.model) ? dive.diveComputer?.name : dive.diveComputer.model;
        // The oldest logs of one model have the bytes of the number the other way round, and whoever asks for it gets them turned.
        var header = log.DiveLogHeader;
        if (DiveLogSerialNumberUtil.GetSerialNumber(log) != (uint)header.ComputerSerialNumber)
            header.ComputerSerialNumber = DiveLogSerialNumberUtil.ReverseSerial((uint)header.ComputerSerialNumber);
        // For a dive with a profile they are worked out from that.
        var figures = log.InterpretedLogData;
        figures.AverageDepth = log.ToldAverageDepth ?? figures.AverageDepth;
        figures.MinTemp = UddfTemperatures.ToCelsius(dive.After.lowesttemperature) ?? figures.MinTemp;
        figures.MaxTemp = UddfTemperatures.ToCelsius(dive.Before.airtemperature) ?? figures.MaxTemp;
        return log;
    }

    private static DiveLogFooter BuildFooter(ReferencedUDDFDiveData dive, DiveLogHeader header) => new()
    {
        Timestamp = header.Timestamp + (uint)dive.Duration,
        MaxDiveDepth = dive.GreatestDepth,
        DiveTimeInSeconds = (int)dive.Duration,
        CnsPercent = (int)dive.EndCNS,
        InternalBatteryVoltage = header.InternalBatteryVoltage,
    };
}
