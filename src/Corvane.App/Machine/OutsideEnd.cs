using System.Runtime.InteropServices;

namespace Corvane.App.Machine;

/// <summary>Hears when the system or another program wants this one to end, and leaves it the time to do so in order.</summary>
internal sealed class OutsideEnd : IDisposable
{
    private readonly IReadOnlyList<PosixSignalRegistration> _signals;

    /// <param name="end">Runs on the main thread, and may be called more than once.</param>
    public OutsideEnd(Func<Task> end)
    {
        _signals = [.. new[] { PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP }.Select(signal => PosixSignalRegistration.Create(signal, context =>
        {
            context.Cancel = true;
            MachinePorts.MainLoop.Post(() => end());
        }))];
        if (OperatingSystem.IsLinux()) ScreenLoss.Prepare(end);
        if (OperatingSystem.IsWindows()) WindowsMainLoop.Protect();
    }

    public void Dispose()
    {
        foreach (var signal in _signals) signal.Dispose();
    }
}
