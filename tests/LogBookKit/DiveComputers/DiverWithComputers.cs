using Corvane.DeviceProtocol;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>
/// A diver with an account of their own, all that the application has for dive computers, and played Bluetooth. Installs the
/// pumped main loop, the settings and the folder of the application's data until it is disposed of.
/// </summary>
public sealed class DiverWithComputers : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly FreshSettings _settings = new();

    /// <summary>With dive computers that the test plays.</summary>
    public DiverWithComputers()
        : this(null, null, null)
    {
    }

    /// <summary>With another Bluetooth.</summary>
    public DiverWithComputers(IDeviceConnector? connector, IDeviceDiscoverer? discoverer, Action<string>? dropLink)
    {
        PersistentData.Folder = _folder.Path;
        Rooms = new(new UserAccounts(), new CloudDeployment(), cloud: null, Selection);
        Module = new DiveComputerModule(connector ?? Bluetooth, discoverer ?? Bluetooth, dropLink ?? Bluetooth.DropLink, Cache, Profile, Known, Selection);
        OpenAccount("ines");
    }

    public PumpedMainLoop Loop { get; } = new();

    public ScriptedPorts Ports { get; } = new();

    public PlayedBluetooth Bluetooth { get; } = new();

    public SelectionState Selection { get; } = new();

    /// <summary>As the application has them, which makes its own dive computers only when it is asked for them.</summary>
    public LogBookRooms Rooms { get; }

    public KnownDiveComputers Known => Rooms.KnownDiveComputers;

    public LocalCache Cache => Rooms.LocalCache;

    public ProfileController Profile => Rooms.Profile;

    public DiveComputerModule Module { get; }

    public AccountSession Session => Profile.Session!;

    public DatabaseConnection Database => Rooms.Database.Connection!;

    /// <summary>Makes the account when there is none of that name.</summary>
    public void OpenAccount(string name)
    {
        Loop.PumpUntil(Profile.SwitchProfileToActive(new UserAccounts().GetLocalAccount(name) ?? UserAccounts.CreateNewUserAccount(name, name, null)));
        Loop.PumpUntil(Profile.Care);
        Loop.PumpAll();
    }

    /// <summary>Connects the dive computer, which hears nothing else before it is set up.</summary>
    public DCDeviceAgent Connect(PlayedCommunicator computer, string deviceId = "AA", string name = "Lorrin")
    {
        Bluetooth.OnConnect = id => Bluetooth.Connect(id, computer, name);
        ConnectToDiveComputerResult? result = null;
        Module.Connections.Connect(deviceId, name, ConnectionKinds.LowEnergy, Note, Note);
        Loop.PumpUntil(() => result is not null);
        var agent = Module.Connections.ConnectedDevices.Single(connected => connected.Device == result!.ConnectedDevice).Agent!;
        Loop.PumpUntil(() => !agent.DCCommandQ.IsOngoing());
        return agent;

        void Note(ConnectToDiveComputerResult ended) => result = ended;
    }

    /// <summary>Lets the older dive computer go, as the end of the application does.</summary>
    public void End(CommandManager manager)
    {
        Loop.Enter();
        var end = manager.DisposeAsync().AsTask();
        Loop.PumpUntil(() => end.IsCompleted, longestPause: TimeSpan.FromSeconds(1));
        Loop.PumpUntil(end);
    }

    public void Dispose()
    {
        Loop.Enter();
        Loop.PumpUntil(Profile.CloseAsync());
        Rooms.Dispose();
        Ports.Dispose();
        Loop.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
        _settings.Dispose();
    }
}
