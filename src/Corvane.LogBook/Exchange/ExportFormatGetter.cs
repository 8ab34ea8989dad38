namespace Corvane.LogBook.Exchange;

/// <summary>The exporter of each file format.</summary>
internal sealed class ExportFormatGetter
{
    private readonly Dictionary<ExportFormat, IDiveExport> _exporters = new()
    {
        [ExportFormat.CSV] = new CSVExporter(),
        [ExportFormat.CSV_SUMMARY] = new CsvSummaryExporter(),
        [ExportFormat.CSV_Avelo] = new CSVAveloExporter(),
        [ExportFormat.UDDF] = new UDDFExporter(),
        [ExportFormat.XML] = new CorvaneXMLExporter(),
        [ExportFormat.ZXU] = new DL7Exporter(),
        [ExportFormat.JSON] = new JSONExporter(),
        [ExportFormat.SOURCE] = new SourceFileExporter(),
    };

    /// <summary>None for a format that makes no file.</summary>
    public IDiveExport? GetExporterForFileType(ExportFormat format) => _exporters.GetValueOrDefault(format);

    /// <summary>For an exporter in a folder that this one must not depend on, such as that of printing.</summary>
    public void Add(ExportFormat format, IDiveExport exporter) => _exporters[format] = exporter;
}
