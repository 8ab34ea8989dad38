/*
 * Collects what a run logs and writes it, with the run's planning reports and result, into one
 * text file per account. Messages gather in the run's context through the log method; the report
 * method then takes header, path and sections on the caller's thread and leaves the writing to a
 * pool thread. Sections are sequences of text pieces, so that long ones can be written bit by bit
 * without first being joined into one string.
 */
using System.Globalization;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSync;

/// <summary>Tells support what a run has done.</summary>
internal static class SyncDiagnosticUtil
{
    public const string ReportFileName = "SyncReport.txt";

    private const string Time = "yyyy-MM-dd HH:mm:ss";

    private static DateTime Now => MachinePorts.Clock.GetUtcNow().UtcDateTime;

    /// <summary>
    /// Without a context the message goes only into the application's log and into no report.
    /// </summary>
    public static void Log(string message, SyncProcessContext? context)
    {
        LogManager.Trace(message, LogManager.LOGLEVEL.DEBUG);
        context?.Logs.Add(message);
    }

    /// <summary>
    /// Writes the report of a run into the account's folder, in place of the one before. It may have megabytes, so another thread
    /// does it; what the run logs from now on is not in there. A report that cannot be written stops nothing.
    /// </summary>
    public static Task WriteReportLogs(SyncProcessContext context)
    {
        // Made before the task starts, so "Completed At" is the time of this call and not of the
        // writing. The merge reports and logs are copied below for a like reason: a list that
        // grows while the other thread walks it would throw.
        var header = MakeHeader(context);
        var result = context.SyncV3Result;
        (string Name, IEnumerable<string> Body)[] sections =
        [
            ("Dive Log Planning Report", [context.DiveLogPlanningReport ?? ""]),
            ("Delete Planning Report", Lines(context.DeleteReport)),
            ("Detail Planning Report", context.DetailPlanningReport),
            ("Merge Reports", Lines([.. context.MergeReports])),
            ("Sync Result", Once(() => result.ToJson(Formatting.Indented))),
            ("Output Logs", Lines([.. context.Logs])),
            ("Orrery Sync Report", [context.OrrerySyncReport ?? ""]),
        ];
        var path = Path.Combine(context.Session.Account.Config.DataPath, ReportFileName);
        // Only the two kinds of file error are caught inside; any other exception ends up in the
        // returned task.
        return Task.Run(() =>
        {
            try
            {
                WholeFile.Replace(path, beside =>
                {
                    using var file = new StreamWriter(beside);
                    file.Write(header);
                    foreach (var (name, body) in sections)
                    {
                        // The time is that at which the section is written, so it can be later
                        // than the header's.
                        file.Write($"\n--------------\n{name} {Format(Now)} \n");
                        // Deferred pieces are produced here, on the pool thread.
                        foreach (var piece in body) file.Write(piece);
                        file.Write('\n');
                    }
                });
            }
            catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
            {
                LogManager.Trace($"The report of a sync cannot be written: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            }
        });
    }

    /// <summary>Each log with the time of its last change and of its deletion.</summary>
    public static IEnumerable<string> CreateDeleteItemListReport(
        IReadOnlyDictionary<string, SyncV3Metadata> deleted, IReadOnlyCollection<LogDataSyncItem> logs, string prefix)
    {
        // As an iterator this runs only when the result is walked, and again on each walk.
        yield return $"\n{prefix} Count {logs.Count}";
        foreach (var log in logs)
        {
            // A log without a recorded deletion gets empty brackets.
            var deletedAt = deleted.TryGetValue(log.log_id, out var deletion) ? Format(deletion.LastModifiedServerTime) : "";
            yield return $"{prefix} logTime[{Format(DateTimeExtensions.FromUnixTime(log.modified_unixtime))}] deletedAt[{deletedAt}] Id[{log.log_id}]";
        }
    }

    private static string MakeHeader(SyncProcessContext context)
    {
        // Read once, so that the UTC and the local line show the same moment.
        var remote = RemoteDateTime.UtcNow;
        return $"""
            SyncReport
            Started At:        {Format(context.SyncedAt)}
            Completed At:      {Format(Now)}
            Remote UTC Time:   {Format(remote)}
            Remote Local Time: {Format(remote.ToLocalTime())}
            Remote Offset MS:  {RemoteDateTime.GetOffsetMs()}
            OS:                {SystemInformation.OperatingSystem}
            Platform:          {SystemInformation.Platform}
            Version:           {SystemInformation.ApplicationVersion}
            User:              {context.UserName} [{context.Session.IdentityId}]

            """;
    }

    /// <summary>
    /// The invariant culture keeps calendar and separators alike on every machine, whatever its
    /// language.
    /// </summary>
    private static string Format(DateTime time) => time.ToString(Time, CultureInfo.InvariantCulture);

    /// <summary>
    /// The break goes before each line but the first, so "a" and "b" give "a\nb" with none at the
    /// end.
    /// </summary>
    private static IEnumerable<string> Lines(IEnumerable<string> lines) => lines.Select((line, index) => index == 0 ? line : "\n" + line);

    /// <summary>
    /// Puts off making the text until the writer asks for it, which keeps the costly serialising of
    /// the result off the caller's thread.
    /// </summary>
    private static IEnumerable<string> Once(Func<string> text)
    {
        yield return text();
    }
}
