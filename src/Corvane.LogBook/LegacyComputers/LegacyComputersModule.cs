using Corvane.DeviceProtocol;
using Corvane.DeviceProtocol.Mobile;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>The older dive computers, and both ways to them.</summary>
public sealed class LegacyComputersModule : IAsyncDisposable
{
    /// <param name="diveComputers">The newer ones, whose link and logs these share.</param>
    public LegacyComputersModule(ILocalCache localCache, ProfileController profileController, SelectionState selection, DiveComputerModule diveComputers)
    {
        Manager = new(localCache, profileController, selection);
        Program = new PCConnector { FindKnown = () => Manager.PairedDiveComputers.List().Select(computer => computer.BluetoothID) };
        Program.LineLogged += diveComputers.Logs!.Save;
        Link = new(new LegacyTransport(diveComputers.OlderLink!), diveComputers.OlderLink!);
    }

    public CommandManager Manager { get; }

    /// <summary>A program of its own, for the desktop's window.</summary>
    public PCConnector Program { get; }

    /// <summary>Speaks with them itself, for the phone's window.</summary>
    public MobileConnector Link { get; }

    public ValueTask DisposeAsync() => Manager.DisposeAsync();
}
