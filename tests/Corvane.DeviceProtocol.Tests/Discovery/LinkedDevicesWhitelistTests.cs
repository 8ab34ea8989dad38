using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class LinkedDevicesWhitelistTests
{
    [Fact]
    public void The_last_mark_of_a_device_is_remembered_until_the_list_is_cleared()
    {
        using var _ = new FreshSettings();
        var list = new LinkedDevicesWhitelist("mine");
        list.Blacklist("A1");
        list.Whitelist("A1");
        list.Blacklist("B2");
        Assert.Equal([2, 1, 0], Marks("mine"));
        Assert.Equal([0, 0, 0], Marks("yours"));
        list.ClearLists();
        Assert.Equal([0, 0, 0], Marks("mine"));
    }

    private static IEnumerable<int> Marks(string name) => new[] { "A1", "B2", "C3" }.Select(new LinkedDevicesWhitelist(name).CheckList);
}
