/*
 * Checks the list of paired dive computers, which are told apart by their serial numbers. The
 * tests add or remove computers and read the list back, while _changes counts the notices of a
 * changed list.
 */
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;
using DiveComputer = Corvane.DeviceProtocol.DiveComputer;

namespace Corvane.LogBook.Tests.LegacyComputers;

public sealed class PairedDiveComputersTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PairedDiveComputers _paired = new();
    private int _changes;

    public PairedDiveComputersTests() => _paired.OnListChanged += () => _changes++;

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void A_dive_computer_keeps_its_name_and_place_until_it_is_removed()
    {
        _paired.AddOrUpdate(Computer("12C7D", "Old | faithful"));
        _paired.AddOrUpdate(Computer("A3F51E"));
        var again = Computer("12C7D");
        _paired.AddOrUpdate(again);
        // Passed without a name, the computer gets the stored one written into it. The | was taken
        // out of that name, which leaves two blanks.
        Assert.Equal("Old  faithful", again.FriendlyName);
        Assert.Equal([("12C7D", "Old  faithful"), ("A3F51E", "")], _paired.List().Select(computer => (computer.SerialNumber, computer.FriendlyName)));

        _paired.Remove(Computer("7"));
        // Three additions make three notices; removing an unknown computer makes none.
        Assert.Equal(3, _changes);
        _paired.Remove(again);
        // A new instance reads the list, so it must be kept outside the object.
        Assert.Equal(["A3F51E"], new PairedDiveComputers().List().Select(computer => computer.SerialNumber));
        Assert.Equal(4, _changes);
    }

    [Fact]
    public void A_serial_number_that_is_none_overwrites_no_setting()
    {
        Settings.BluetoothUiMode = 1;
        // None of these is taken as a serial number; the first is the name of a setting.
        foreach (var number in new[] { SettingDefinitions.PREF_BluetoothUiSelectionIndex, "DIVE_COMPUTER_LIST", "1,2", "" }) _paired.AddOrUpdate(Computer(number));
        Assert.Equal(1, Settings.BluetoothUiMode);
        Assert.Empty(_paired.List());
    }

    private static DiveComputer Computer(string serialNumber, string name = "") => new()
    {
        Id = 1,
        SerialNumber = serialNumber,
        Description = "Brennic",
        SoftwareVersion = "v24",
        HardwareType = "02-02",
        FirmwareLanguage = "00",
        FriendlyName = name,
    };
}
