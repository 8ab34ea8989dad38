using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Corvane.TestKit;

/// <summary>A D-Bus of one's own, to take the place of the system's.</summary>
public sealed class PrivateBus : IDisposable
{
    public const string SystemBusVariable = "DBUS_SYSTEM_BUS_ADDRESS";

    private readonly Process _daemon;

    /// <summary>End the bus when this program is told to end.</summary>
    private readonly PosixSignalRegistration[] _ends;
    private int _hasEnded;

    public PrivateBus()
    {
        _daemon = Process.Start(new ProcessStartInfo("dbus-daemon", ["--session", "--nofork", "--nopidfile", "--print-address=1"]) { RedirectStandardOutput = true, RedirectStandardError = true })!;
        _daemon.BeginErrorReadLine();
        _ends = [.. new[] { PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP }.Select(signal => PosixSignalRegistration.Create(signal, _ => _daemon.Kill()))];
        Address = _daemon.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The bus has not started.");
    }

    public string Address { get; }

    /// <summary>May be called again.</summary>
    public void Dispose()
    {
        if (Interlocked.Exchange(ref _hasEnded, 1) == 1) return;
        foreach (var end in _ends) end.Dispose();
        _daemon.Kill();
        _daemon.Dispose();
    }
}
