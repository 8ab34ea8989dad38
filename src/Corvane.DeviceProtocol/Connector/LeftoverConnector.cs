using System.ComponentModel;
using System.Diagnostics;
using Newtonsoft.Json;

namespace Corvane.DeviceProtocol;

/// <summary>
/// The connector that a crashed run on this data folder may have left. It still holds its dive computers, which nobody
/// else can connect then. A connector that another log book uses isn't touched.
/// </summary>
/// <param name="note">Names the file that remembers it.</param>
internal sealed class LeftoverConnector(string note)
{
    /// <summary>The system reckons a start time anew in every process, from clocks that are set now and then.</summary>
    private static readonly TimeSpan Tolerance = TimeSpan.FromSeconds(10);

    private readonly string _notePath = Path.Combine(PersistentData.Folder, note);

    public void Remember(Process connector)
    {
        try
        {
            WholeFile.WriteText(_notePath, Describe(connector).ToJson());
        }
        catch (Exception ex) when (IsExpected(ex))
        {
            LogManager.Trace($"A connector that is left over will not be found: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public void Kill()
    {
        try
        {
            if (PatientFile.ReadText(_notePath).ValueOrDefault?.FromJson<Note>() is not { } former) return;
            using var process = Process.GetProcessById(former.Id);
            var found = Describe(process);
            if (found.Name == former.Name && (found.Start - former.Start).Duration() < Tolerance) process.Kill();
        }
        catch (Exception ex) when (IsExpected(ex))
        {
            LogManager.Trace($"No connector is left over: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }

    private static Note Describe(Process process) => new(process.Id, process.ProcessName, process.StartTime.ToUniversalTime());

    /// <summary>Whether the failure is a usual one: most often the process no longer exists.</summary>
    private static bool IsExpected(Exception ex)
        => ex is ArgumentException or InvalidOperationException or Win32Exception or IOException or UnauthorizedAccessException or JsonException;

    private sealed record Note(int Id, string Name, DateTime Start);
}
