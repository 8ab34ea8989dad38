using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Makes a dive of a UDDF document, without samples and details.</summary>
internal static class UDDFDiveLogImporter
{
    public static DiveLog UddfToDiveLog(ReferencedUDDFDiveData dive)
    {
        var log = new DiveLog();
        log.DiveLogHeader = UDDFDiveLogHeaderImporter.BuildHeader(log, dive);
        log.DiveLogFooter = BuildFooter(dive, log.DiveLogHeader);
        log.FinalLog = new()
        {
            Product = (int)(DeviceNotes.Of(dive.diveComputer).Read(UDDFNoteKeys.UDDFFinalLogProductNumber) ?? FinalLog.UNKNOWN_PRODUCT),
            ModelNumberAscii = DiveLogProductUtil.GetModelNumberFromModelName(dive.diveComputer?.model),
        };
        // The oldest logs of one model have the bytes of the number the other way round, and whoever asks for it gets them turned.
        var header = log.DiveLogHeader;
        if (DiveLogSerialNumberUtil.GetSerialNumber(log) != (uint)header.ComputerSerialNumber)
            header.ComputerSerialNumber = DiveLogSerialNumberUtil.ReverseSerial((uint)header.ComputerSerialNumber);
        // For a dive with a profile they are worked out from that.
        var figures = log.InterpretedLogData;
        figures.AverageDepth = dive.After.averagedepth ?? figures.AverageDepth;
        figures.MinTemp = dive.After.lowesttemperature is { } lowest ? UnitConverter.KelvinToCelcius(lowest) : figures.MinTemp;
        figures.MaxTemp = dive.Before.airtemperature is { } air ? UnitConverter.KelvinToCelcius(air) : figures.MaxTemp;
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
