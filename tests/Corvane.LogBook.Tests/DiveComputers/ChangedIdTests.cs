/*
 * Checks that a known dive computer is found again when its stored id no longer works. The
 * constructor connects it once as AA, hangs up, and then lets four devices be found, of which
 * "mine" is the same computer under its new id. ConnectByDeviceFallbackWithModel first tries the
 * old id and then the candidates of the same model, asking each for its serial number. The played
 * Bluetooth records the attempts, and _told records what subscribers hear of them.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

/// <summary>A known dive computer was paired anew and goes by another id.</summary>
public sealed class ChangedIdTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _mine = PlayedCommunicator.Create("1");
    private readonly PlayedCommunicator _buddys = PlayedCommunicator.Create("2");
    private readonly DCDeviceAgent _agent;
    private readonly List<string> _told = [];

    public ChangedIdTests()
    {
        _mine.Answer("GetModelNumberAsciiAsync", "15302-01");
        _agent = _diver.Connect(_mine);
        _mine.HangUp();
        _diver.Loop.PumpAll();
        Find("buddy's", "Lorrin");
        Find("speaker", "Speaker");
        Find("classic", "Lorrin", ConnectionKinds.Classic);
        Find("mine", "Lorrin");
        // The requests are cleared and the handlers added only now, so that the first connection
        // doesn't show up in what the tests compare.
        _diver.Bluetooth.Requests.Clear();
        _diver.Module.Connections.onStartConnection += (id, _) => _told.Add("start " + id);
        _diver.Module.Connections.onConnected += result => _told.Add("connected " + result.DeviceId);
        _diver.Module.Connections.onFailedConnection += result => _told.Add($"failed {result.DeviceId} {result.ErrorCode}");
    }

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void It_is_found_and_the_other_one_of_its_model_is_neither_stored_nor_read()
    {
        _buddys.Answers.Remove("GetFWIDCodeAsync");
        Assert.True(Connect(mineIsThere: true).Success);
        // The speaker has another name and "classic" another kind of connection, so neither is
        // tried.
        Assert.Equal(["connect AA", "connect buddy's", "connect mine"], _diver.Bluetooth.Requests);
        // The attempt at the buddy's computer stays unannounced. It was asked for its serial
        // number and then disconnected.
        Assert.Equal(["start AA", "connected mine"], _told);
        Assert.Equal(["GetSerialNumberAsync", "SendGracefulDisconnectAsync"], _buddys.Received);
        Assert.Equal((true, "mine"), (_agent.IsConnected, _agent.DeviceId));
        // The queue has to be idle before the stored devices are read. The one entry then has the
        // new id, with no second entry beside it.
        _diver.Loop.PumpUntil(() => !_agent.DCCommandQ.IsOngoing());
        Assert.Equal("mine", Assert.Single(_diver.Module.Computers.GetCachedLinkedDevices()).DeviceID);
    }

    [Fact]
    public void When_it_is_not_there_the_diver_hears_that_once()
    {
        // One that doesn't tell its number is no better than another one.
        _buddys.Refuse("GetSerialNumberAsync", 10);
        // The pattern always matches and only gives the result a name. The error carries the old
        // id, though other ids were tried after it.
        Assert.Equal((134, "AA"), Connect(mineIsThere: false) is var result ? (result.ErrorCode, result.DeviceId) : default);
        Assert.Equal(["start AA", "failed AA 134"], _told);
        Assert.Equal((false, false), (_diver.Module.Connections.IsADeviceConnected, _diver.Module.Connections.IsAttemptingConnection));
    }

    private ConnectToDiveComputerResult Connect(bool mineIsThere)
    {
        _diver.Bluetooth.OnConnect = id =>
        {
            if (id == "buddy's") _diver.Bluetooth.Connect(id, _buddys);
            else if (id == "mine" && mineIsThere) _diver.Bluetooth.Connect(id, _mine);
            else _diver.Bluetooth.Refuse(id, 134);
        };
        return _diver.Loop.PumpUntil(_diver.Module.Connections.ConnectByDeviceFallbackWithModel(_agent));
    }

    private void Find(string id, string name, int kind = ConnectionKinds.LowEnergy)
    {
        _diver.Bluetooth.Find(new DiscoveredDevice { Id = id, Name = name, SignalStrength = -60, ConnectionKind = kind });
        _diver.Loop.PumpAll();
    }
}
