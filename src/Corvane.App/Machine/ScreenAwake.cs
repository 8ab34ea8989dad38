/*
 * Holds off sleep between KeepAwake and AllowSleep through one disposable hold, whose class
 * depends on the system. TakeHold picks that class, and disposing the hold withdraws the request.
 * Windows and D-Bus requests finish after KeepAwake has returned, so their failures are logged
 * where they occur and don't reach the caller.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Runtime.Versioning;
using Tmds.DBus.Protocol;

namespace Corvane.App.Machine;

/// <summary>Asks the system, in each system's own way, not to sleep. Where there is nobody to ask, nothing happens.</summary>
public sealed class ScreenAwake : IScreenAwake
{
    private readonly Lock _lock = new();
    /// <summary>
    /// Null while nothing is held, also after TakeHold has failed, so that the next KeepAwake tries
    /// again. Guarded by _lock.
    /// </summary>
    private IDisposable? _hold;

    public void KeepAwake()
    {
        // Calls aren't counted: after two of KeepAwake, a single AllowSleep ends the hold.
        lock (_lock) _hold ??= TakeHold();
    }

    public void AllowSleep()
    {
        lock (_lock)
        {
            _hold?.Dispose();
            _hold = null;
        }
    }

    private static IDisposable? TakeHold()
    {
        try
        {
            if (OperatingSystem.IsWindows()) return new ExecutionState();
            if (OperatingSystem.IsMacOS()) return new Caffeinate();
            return DBusAddress.Session is { } address ? new ScreenSaverInhibition(address) : null;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The screen may go to sleep: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }

    /// <summary>The request ends with the thread that made it, so the main thread makes it.</summary>
    [SupportedOSPlatform("windows")]
    private sealed class ExecutionState : IDisposable
    {
        /// <summary>
        /// Continuous makes the other flags last until the next call that has it. Without it, they
        /// would only restart the idle timers once.
        /// </summary>
        private const uint Continuous = 0x80000000, SystemRequired = 1, DisplayRequired = 2;

        public ExecutionState() => Set(Continuous | SystemRequired | DisplayRequired);

        /// <summary>
        /// Continuous alone replaces the earlier flags with none, so the system may sleep again.
        /// </summary>
        public void Dispose() => Set(Continuous);

        private static void Set(uint flags) => MachinePorts.MainLoop.Post(() =>
        {
            // Zero means failure; otherwise the result is the thread's former state.
            if (SetThreadExecutionState(flags) == 0) LogManager.Trace("The screen may go to sleep.", LogManager.LOGLEVEL.WARNING);
        });

        [DllImport("kernel32.dll")]
        private static extern uint SetThreadExecutionState(uint flags);
    }

    /// <summary>Uses the system's own tool, which ends with this process at the latest.</summary>
    private sealed class Caffeinate : IDisposable
    {
        /// <summary>
        /// Here -d keeps the display on, -i prevents idle sleep, and -w ends the tool with the
        /// given process. If it can't be started, the exception reaches TakeHold, which then
        /// returns null.
        /// </summary>
        private readonly Process? _process = Process.Start("caffeinate", ["-d", "-i", "-w", $"{Environment.ProcessId}"]);

        public void Dispose()
        {
            _process?.Kill();
            _process?.Dispose();
        }
    }

    /// <summary>The inhibition of the desktop's screen saver lasts as long as the connection that asked for it.</summary>
    private sealed class ScreenSaverInhibition : IDisposable
    {
        private readonly DBusConnection _connection;

        public ScreenSaverInhibition(string address)
        {
            _connection = new DBusConnection(address);
            // Not awaited, so KeepAwake doesn't keep its lock while the bus answers. Inhibit
            // therefore has to catch its own exceptions.
            _ = Inhibit();
        }

        public void Dispose() => _connection.Dispose();

        private async Task Inhibit()
        {
            try
            {
                await _connection.ConnectAsync();
                await _connection.CallMethodAsync(CreateMessage());
            }
            catch (Exception ex)
            {
                LogManager.Trace($"The screen may go to sleep: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            }
        }

        private MessageBuffer CreateMessage()
        {
            using var writer = _connection.GetMessageWriter();
            // The signature "ss" announces two strings, which have to follow in this order: the
            // application's name, then the reason.
            writer.WriteMethodCallHeader(
                destination: "org.freedesktop.ScreenSaver",
                path: "/org/freedesktop/ScreenSaver",
                @interface: "org.freedesktop.ScreenSaver",
                member: "Inhibit",
                signature: "ss");
            writer.WriteString("Corvane");
            writer.WriteString("A dive computer is being talked to");
            return writer.CreateMessage();
        }
    }
}
