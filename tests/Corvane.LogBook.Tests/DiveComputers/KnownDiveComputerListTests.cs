/*
 * Checks the rows of KnownDiveComputerList while computers connect, hang up, are found nearby,
 * renamed or removed, and while accounts change. The list follows these events by itself until
 * Stop, so the tests act on the diver, pump the loop where needed and read Rows.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class KnownDiveComputerListTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _lorrin = PlayedCommunicator.Create("1");

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void The_last_seen_stands_first_with_its_name_its_signal_and_whether_it_is_there()
    {
        var lorrin = _diver.Connect(_lorrin);
        var list = new KnownDiveComputerList(_diver.Module);
        _lorrin.HangUp();
        // A minute between the two gives the Talvin a clearly later time, so the order is no
        // matter of chance.
        _diver.Loop.Advance(TimeSpan.FromMinutes(1));
        _diver.Connect(PlayedCommunicator.Create("2"), "BB", "Talvin");
        Assert.Equal(["Talvin Connected 0", "Lorrin NotDetected 0"], Lines());

        _diver.Loop.PumpUntil(DiveComputerCustomize.DiveComputerNameChange("Old faithful", lorrin, _diver.Module.Settings));
        _diver.Bluetooth.Find(new DiscoveredDevice { Id = "AA", Name = "Lorrin", SignalStrength = -60, ConnectionKind = ConnectionKinds.LowEnergy });
        _diver.Loop.PumpAll();
        Assert.Equal(["Talvin Connected 0", "Old faithful Detected -60"], Lines());

        // The Lorrin was created with serial number 1.
        _diver.Loop.PumpUntil(_diver.Module.Computers.RemoveDiveComputer(_diver.Session, 1));
        Assert.Equal(["Talvin Connected 0"], Lines());
        _diver.OpenAccount("bruno");
        Assert.Empty(list.Rows);
        // From here on the list no longer follows the account, so opening another one leaves it
        // empty.
        list.Stop();
        _diver.OpenAccount("ines");
        Assert.Empty(list.Rows);

        IEnumerable<string> Lines() => list.Rows.Select(row => $"{row.Name} {row.State} {row.SignalStrength}");
    }

    [Fact]
    public void Two_of_a_model_are_told_apart_by_their_serial_numbers()
    {
        _diver.Connect(_lorrin);
        var list = new KnownDiveComputerList(_diver.Module);
        _lorrin.HangUp();
        _diver.Connect(PlayedCommunicator.Create("2A"), "BB");
        // The serial number is added only when two share a name, and is padded to two digits.
        Assert.Equal(["Lorrin (01)", "Lorrin (2A)"], list.Rows.Select(row => row.Name).Order());
        list.Stop();
    }
}
