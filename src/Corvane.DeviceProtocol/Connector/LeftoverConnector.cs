using System.ComponentModel;
using System.Diagnostics;
using Newtonsoft.Json;

namespace Corvane.DeviceProtocol;

/// <summary>
/// The connector that a crashed run on this data folder may have left. It still holds its dive computers, which nobody
/// else can connect then. A connector that another log book uses isn't touched.
/// </summary>
internal static class LeftoverConnector
{
    /// <summary>The system reckons a start time anew in every process, from clocks that are set now and then.</summary>
    private static readonly TimeSpan Tolerance = TimeSpan.FromSeconds(10);

    private static string NotePath => Path.Combine(PersistentData.Folder, "connector.json");

    public static void Remember(Process connector)
    {
        try
        {
            WholeFile.WriteText(NotePath, Describe(connector).ToJson());
        }
        catch (Exception ex) when (IsExpected(ex))
        {
            LogManager.Trace($"A connector that is left over will not be found: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public static void Kill()
    {
        try
        {
            if (!File.Exists(NotePath) || File.ReadAllText(NotePath).FromJson<Note>() is not { } note) return;
            using var process = Process.GetProcessById(note.Id);
            var found = Describe(process);
            if (found.Name == note.Name && (found.Start - note.Start).Duration() < Tolerance) process.Kill();
        }
        catch (Exception ex) when (IsExpected(ex))
        {
            LogManager.Trace($"No connector is left over: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }

    private static Note Describe(Process process) => new(process.Id, process.ProcessName, process.StartTime.ToUniversalTime());

    /// <summary>Most often there is no such process any more.</summary>
    private static bool IsExpected(Exception ex)
        => ex is ArgumentException or InvalidOperationException or Win32Exception or IOException or UnauthorizedAccessException or JsonException;

    private sealed record Note(int Id, string Name, DateTime Start);
}
