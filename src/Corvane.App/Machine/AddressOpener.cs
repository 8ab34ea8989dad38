using System.Diagnostics;

namespace Corvane.App.Machine;

/// <summary>Hands web and mail addresses to the programs that the system has for them.</summary>
public sealed class AddressOpener : IAddressOpener
{
    public Task<bool> Open(string address) => Task.Run(() =>
    {
        try
        {
            if (!SafeAddress.TryRead(address, out var uri)) throw new NotSupportedException("Only web and mail addresses are opened.");
            using var process = Process.Start(Command(uri.AbsoluteUri));
            return true;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Unable to open link [{address}]\n{ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    });

    private static ProcessStartInfo Command(string address) => OperatingSystem.IsWindows()
        ? new ProcessStartInfo(address) { UseShellExecute = true }
        : new ProcessStartInfo(OperatingSystem.IsMacOS() ? "open" : "xdg-open", [address]);
}
