/*
 * Turns a dive into an XML document with the help of two ordered tables, which pair each element's
 * name with a function that reads its value. ExportDive hands the log to Write, which opens the
 * root, writes the table for the whole log and then goes through the table for records once per
 * exported sample. Both tables pass through one generic helper, which decides by the value alone
 * whether and how an element is written. To add, drop or move an element, change its table.
 * Nothing is kept from one dive to the next.
 */
using System.Text;
using System.Xml;
using Corvane.Dives;
using XmlText = Corvane.LogBook.Uddf.XmlText;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// The maker's older XML format, each dive in a file. Other programs know the elements by their order, and read numbers as XML
/// schemas write them. Depths are in the dive's own unit.
/// </summary>
internal sealed class CorvaneXMLExporter : IDiveExport
{
    /// <summary>
    /// Both declarations on the root are built from this: as it stands for xsd, and with
    /// "-instance" added for xsi.
    /// </summary>
    private const string Schema = "http://www.w3.org/2001/XMLSchema";

    /// <summary>
    /// This encoding puts no byte order mark before the document. Entitize writes a carriage return
    /// within a text as a character reference, because an XML reader would otherwise turn it into a
    /// plain line feed.
    /// </summary>
    private static readonly XmlWriterSettings Format = new() { Indent = true, Encoding = new UTF8Encoding(), NewLineHandling = NewLineHandling.Entitize };

    /// <summary>Elements without a value are left out.</summary>
    private static readonly (string Name, Func<DiveLog, object?> Value)[] LogElements =
    [
        // Other programs with this format write 0 for a dive without a number.
        ("number", dive => DiveLogMetaDataResolver.GetDiveNumber(dive) is { Length: > 0 } number ? number : "0"),
        ("gfMin", dive => dive.DiveLogHeader is { DecoModel: not DiveLogHeader.DECO_MODEL_DCIEM } header ? header.GradientFactorLow : null),
        ("gfMax", dive => dive.DiveLogHeader is { DecoModel: not DiveLogHeader.DECO_MODEL_DCIEM } header ? header.GradientFactorHigh : null),
        ("surfaceMins", dive => dive.DiveLogHeader.SurfaceTime),
        ("imperialUnits", dive => !DiveLogDepthUtil.DepthUnitsAreMetric(dive)),
        ("startBatteryVoltage", dive => dive.DiveLogHeader.InternalBatteryVoltage),
        ("startCns", dive => dive.DiveLogHeader.CnsPercent),
        ("startDate", dive => ExportedText.DateAndTime(dive.DiveLogDetails.DiveDate)),
        ("startO2SensorStatus", dive => dive.DiveLogHeader.O2Sensor1Status),
        ("startLowSetPoint", dive => dive.DiveLogHeader.LowPPO2Setpoint),
        ("startHighSetPoint", dive => dive.DiveLogHeader.HighPPO2Setpoint),
        ("computerFirmware", dive => ExportedText.Hexadecimal(dive.DiveLogHeader.FirmwareVersion)),
        ("maxDepth", dive => dive.DiveLogFooter.MaxDiveDepth),
        ("maxTime", dive => dive.DiveLogFooter.DiveTimeInSeconds),
        ("errorHistory", dive => dive.DiveLogFooter.ErrorFlags0),
        ("endBatteryVoltage", dive => dive.DiveLogFooter.InternalBatteryVoltage),
        ("endCns", dive => dive.DiveLogFooter.CnsPercent),
        ("endDate", dive => ExportedText.DateAndTime(DiveLogMetaDataResolver.GetEnd(dive))),
        ("endO2SensorStatus", dive => dive.DiveLogFooter.O2Sensor1Status),
        ("endLowSetPoint", dive => dive.DiveLogFooter.LowPPO2Setpoint),
        ("endHighSetPoint", dive => dive.DiveLogFooter.HighPPO2Setpoint),
        ("computerSerial", dive => ExportedText.Hexadecimal(DiveLogSerialNumberUtil.GetSerialNumber(dive))),
        ("computerSoftwareVersion", dive => ExportedText.Hexadecimal(dive.DiveLogHeader.FirmwareVersion)),
        ("computerModel", dive => dive.FinalLog.ComputerModel),
        ("logVersion", dive => DiveLogMetaDataResolver.GetLogVersion(dive)),
        ("decoModel", dive => dive.DiveLogHeader.DecoModel),
        ("vpmbConservatism", dive => dive.DiveLogHeader.VpmbConservatism),
        ("startSurfacePressure", dive => dive.DiveLogHeader.SurfacePressure),
        ("endSurfacePressure", dive => dive.DiveLogFooter.SurfacePressure),
        ("sensorDisplay", dive => dive.DiveLogHeader.SensorDisplay),
        ("product", dive => dive.FinalLog.Product),
        ("features", dive => dive.FinalLog.Features),
    ];

    /// <summary>
    /// The readers get the dive along with the sample, because depth, circuit mode and water
    /// temperature can't be told from the sample alone. Times are whole milliseconds, and the cast
    /// cuts off the rest: 12.5 seconds become 12500. For waterTemp the dive only decides whether
    /// there is a temperature; what is written is the sample's own number, not the result of that
    /// check.
    /// </summary>
    private static readonly (string Name, Func<(DiveLog Dive, DiveLogSample Sample), object?> Value)[] RecordElements =
    [
        ("currentTime", of => (int)(of.Sample.TimeSinceStartInSeconds * 1000)),
        ("currentDepth", of => ExportedText.DepthOf(of.Dive, of.Sample)),
        ("firstStopDepth", of => of.Sample.NextStopDepth),
        ("ttsMins", of => of.Sample.TimeToSurface),
        ("averagePPO2", of => of.Sample.AveragePPO2),
        ("fractionO2", of => of.Sample.FractionO2),
        ("fractionHe", of => of.Sample.FractionHe),
        ("firstStopTime", of => of.Sample.NextStopTime),
        ("currentNdl", of => of.Sample.CurrentNoDecoLimit),
        ("currentCircuitSetting", of => DiveLogModeUtils.GetCircuitModeName(of.Dive, of.Sample.CircuitMode, of.Sample.CircuitSwitchType)),
        ("currentCcrModeSettings", of => of.Sample.CcrMode),
        ("waterTemp", of => DiveLogEnvironmentUtils.GetWaterTemperature(of.Dive, of.Sample) is null ? null : of.Sample.WaterTemperature),
        ("gasSwitchNeeded", of => of.Sample.GasSwitchNeeded),
        ("externalPPO2", of => of.Sample.ExternalPPO2),
        ("setPointType", of => of.Sample.SetPointType),
        ("circuitSwitchType", of => of.Sample.CircuitSwitchType),
        ("sensor1Millivolts", of => of.Sample.Sensor1Millivolts),
        ("sensor2Millivolts", of => of.Sample.Sensor2Millivolts),
        ("sensor3Millivolts", of => of.Sample.Sensor3Millivolts),
        ("batteryVoltage", of => of.Sample.BatteryVoltage),
        ("tank0pressurePSI", of => DiveLogGasMessageRetriever.Get_Tank0_Message(of.Sample, applyUnitPref: false)),
        ("tank1pressurePSI", of => DiveLogGasMessageRetriever.Get_Tank1_Message(of.Sample, applyUnitPref: false)),
        ("tank2pressurePSI", of => DiveLogGasMessageRetriever.Get_Tank2_Message(of.Sample, applyUnitPref: false)),
        ("tank3pressurePSI", of => DiveLogGasMessageRetriever.Get_Tank3_Message(of.Sample, applyUnitPref: false)),
        ("gasTime", of => DiveLogGasMessageRetriever.Get_GasTime_Message(of.Sample)),
        ("sac", of => DiveLogGasMessageRetriever.Get_SAC_Message(of.Sample, applyUnitPref: false)),
        ("sad", of => of.Sample.SafeAscentDepth),
    ];

    public IReadOnlyList<string> Extensions { get; } = ["xml"];

    /// <summary>
    /// Only the log is used, and the file name in the exported dive stays as it is.
    /// </summary>
    public void ExportDive(ExportedDive dive, Stream file) => Write(dive.DiveLog, file);

    internal static void Write(DiveLog dive, Stream file)
    {
        // The writer holds text back until it is disposed, so the stream is complete only after
        // this method returns. The stream itself stays open, as CloseOutput is off by default, and
        // the caller has to close it.
        using var writer = XmlWriter.Create(file, Format);
        writer.WriteStartElement("dive");
        // Some readers refuse a document without the declarations, which no element needs.
        writer.WriteAttributeString("xmlns", "xsi", null, Schema + "-instance");
        writer.WriteAttributeString("xmlns", "xsd", null, Schema);
        writer.WriteAttributeString("version", "3");
        writer.WriteStartElement("diveLog");
        // The values of the whole log have to come before the records, as the order of elements is
        // part of the format.
        Write(writer, LogElements, dive);
        // Written even if no sample follows, so a dive without records has an empty element here.
        writer.WriteStartElement("diveLogRecords");
        // A sample with RawBytes gets no record, so there may be fewer records than samples.
        foreach (var sample in dive.DiveLogSamples.Where(sample => sample.RawBytes is null))
        {
            writer.WriteStartElement("diveLogRecord");
            Write(writer, RecordElements, (dive, sample));
            writer.WriteEndElement();
        }

        // Closes all that is still open: diveLogRecords, diveLog and dive.
        writer.WriteEndDocument();
    }

    /// <summary>
    /// Writes one element per table entry, in the order of the table, inside the element that is
    /// open at the time. T is whatever the table's readers take: the dive, or the dive with a
    /// sample.
    /// </summary>
    private static void Write<T>(XmlWriter writer, (string Name, Func<T, object?> Value)[] elements, T of)
    {
        foreach (var (name, read) in elements)
        {
            // Only null leaves an element out. A reading of 0 or false is still written, and an
            // empty string gives an empty element.
            if (read(of) is not { } value) continue;
            writer.WriteStartElement(name);
            // A string is a sequence of characters, not of bools, so it goes to the other branch.
            // Each flag becomes a child element with true or false in lower case, as XML schemas
            // have it.
            if (value is IEnumerable<bool> flags)
            {
                foreach (var flag in flags) writer.WriteElementString("boolean", XmlConvert.ToString(flag));
            }
            else
            {
                // WriteValue formats by the type found at run time and ignores the computer's
                // language: 1.5 keeps its point and true is in lower case. A new table entry must
                // therefore return a type that it can convert, such as a number, a bool or a
                // string. Strings are cleaned first, because the writer throws on control
                // characters that XML forbids.
                writer.WriteValue(value is string text ? XmlText.WithoutControlCharacters(text) : value);
            }

            writer.WriteEndElement();
        }
    }
}
