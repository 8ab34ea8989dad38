using System.Diagnostics;

namespace Corvane.App.Machine;

/// <summary>Hands web and mail addresses to the programs that the system has for them.</summary>
public sealed class AddressOpener : IAddressOpener
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(3);

    public Task<bool> Open(string address) => Task.Run(() =>
    {
        if (!SafeAddress.TryRead(address, out var uri)) return Refuse(address, "Only web and mail addresses are opened.");
        try
        {
            using var process = Process.Start(Command(uri.AbsoluteUri));
            // Where there is no browser, the system's opener says so when it ends. Otherwise it may run as long as the browser does.
            return OperatingSystem.IsWindows() || !process!.WaitForExit(LongestWait) || process.ExitCode == 0 || Refuse(address, $"The system's opener ended with {process.ExitCode}.");
        }
        catch (Exception ex)
        {
            return Refuse(address, ex.Message);
        }
    });

    /// <summary>The log gets the address without its query, which may hold the text of a mail or other private data.</summary>
    private static bool Refuse(string address, string reason)
    {
        LogManager.Trace($"Unable to open link [{address.Split('?')[0]}]\n{reason}", LogManager.LOGLEVEL.WARNING);
        return false;
    }

    private static ProcessStartInfo Command(string address) => OperatingSystem.IsWindows()
        ? new ProcessStartInfo(address) { UseShellExecute = true }
        : new ProcessStartInfo(OperatingSystem.IsMacOS() ? "open" : "xdg-open", [address]);
}
