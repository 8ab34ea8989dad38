/*
 * Checks how a list of found devices answers to picks and errors as time goes by. The main loop's
 * clock is moved by hand, so the waiting times are tested without waiting.
 */
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.LegacyComputers;

public sealed class BTDeviceSimpleListTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly BTDeviceSimpleList _list = new();

    public BTDeviceSimpleListTests()
    {
        // A1 is reported twice and must still appear once.
        foreach (var (address, name) in new[] { ("A1", "Brennic"), ("B2", "Quillet"), ("A1", "Brennic") }) _list.UpdateItem(new(address, name, ""));
    }

    /// <summary>
    /// An exclamation mark stands for an item that has failed.
    /// </summary>
    private string Shown => string.Join(", ", _list.Items.Select(item => $"{item.Name} {item.Text}" + (item.HasFailed ? "!" : "")));

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void The_diver_picks_one_and_waits_for_what_becomes_of_it()
    {
        Assert.Equal("Brennic A1, Quillet B2", Shown);
        // With no pick under way there is nothing for an error to belong to.
        Assert.False(_list.OnItemError());
        Assert.True(_list.Select("A1"));
        Assert.Equal("Brennic Connecting · A1, Quillet B2", Shown);
        _loop.Advance(TimeSpan.FromSeconds(4.9));
        // A pick blocks others for 5 s: at 4.9 s this one is refused, and 0.1 s later it counts.
        Assert.False(_list.Select("B2"));
        _loop.Advance(TimeSpan.FromSeconds(0.1));
        Assert.True(_list.Select("B2"));
        Assert.Equal("Brennic A1, Quillet Connecting · B2", Shown);
    }

    [Fact]
    public void After_an_error_the_next_pick_counts_soon()
    {
        _list.Select("A1");
        Assert.True(_list.OnItemError());
        Assert.Equal("Brennic Error · A1!, Quillet B2", Shown);
        // Even after an error a pick is refused at first, but half a second is enough instead of
        // five.
        Assert.False(_list.Select("A1"));
        _loop.Advance(TimeSpan.FromSeconds(0.5));
        Assert.True(_list.Select("A1"));
        Assert.Equal("Brennic Connecting · A1, Quillet B2", Shown);
    }
}
