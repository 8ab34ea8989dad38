using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>What the diver reads when an export has ended.</summary>
internal static class ExporterDialogues
{
    /// <summary>Tells how many dives were saved and where, and names those that were not.</summary>
    /// <param name="remark">What else is to be said about the files.</param>
    public static Task ShowExportReport(ExportReport report, string? remark = null)
    {
        var isComplete = report.Written.Count == report.Dives.Count;
        var path = report.Files is [var only] ? only : Path.GetDirectoryName(report.Files.FirstOrDefault());
        var place = DisplayText.OneLine(path);
        var failures = report.Failures.ToDictionary(failure => failure.Dive, failure => $": {FileImporterUtil.ReasonOf(failure.Problem)}");
        // When the diver stopped the export, or nothing was written, only the dives that failed are named.
        var missing = report.IsCancelled || report.Written.Count == 0 ? failures.Keys : report.Dives.Except(report.Written);
        string?[] parts =
        [
            report.StoreError is { } obstacle ? WriteObstacle.Describe(obstacle) : null,
            isComplete && report.Dives.Count == 1
                ? LocalizeHelper.Format("file/f_show_export_complete_alert_0", place)
                : $"{LocalizeHelper.Format("file/f_exported_dives_0_1", report.Written.Count, report.Dives.Count)}\n{place}".TrimEnd(),
            Name("file/f_not_exported_0", [.. missing.Select(dive => DiveLogFileNameUtils.GetExportName(dive) + failures.GetValueOrDefault(dive))]),
            remark,
        ];
        var title = isComplete ? "file/export_complete"
            : report.IsCancelled ? "common/stopped"
            : report.Written.Count == 0 ? "file/export_unsuccessful" : "file/export_incomplete";
        return CommonFileDialogues.ShowWithLocation(string.Join("\n\n", parts.OfType<string>()), title, isComplete || report.IsCancelled ? AlertIcon.Info : AlertIcon.Error, path);
    }

    /// <param name="what">Names what failed when several things are exported.</param>
    public static Task ShowExportError(Exception ex, string? what = null)
        => CommonFileDialogues.ShowWithLocation(what is null ? WriteObstacle.Describe(ex) : $"{DisplayText.OneLine(what)}: {WriteObstacle.Describe(ex)}", "file/export_unsuccessful", AlertIcon.Error, path: null);

    /// <summary>The text with the names of the dives, or of the first few when there are many; none without a dive.</summary>
    public static string? Name(string text, string[] dives) => dives.Length == 0 ? null : LocalizeHelper.Format(text, LocalizeHelper.ListNames([.. dives.Select(DisplayText.OneLine)]));
}
