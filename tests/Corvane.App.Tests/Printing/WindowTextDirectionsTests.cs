/*
 * Checks the embedding level found for each UTF-16 unit of mixed-direction text, away from the UI
 * thread.
 */
using Avalonia.Headless.XUnit;
using Corvane.App.Printing;

namespace Corvane.App.Tests.Printing;

public sealed class WindowTextDirectionsTests
{
    /// <summary>
    /// Even levels run left to right, odd ones right to left. The number 30 inside Hebrew gets 2,
    /// and the fish takes two digits, being a surrogate pair.
    /// </summary>
    [AvaloniaTheory]
    [InlineData("Reef (12 m)", "00000000000")]
    [InlineData("Reef שלום 30 end", "0000011111220000")]
    [InlineData("שלום Reef\nעולם.", "1111122220" + "11111")]
    [InlineData("🐠 رأس", "111111")]
    public async Task Each_letter_has_the_direction_that_it_has_in_the_window(string text, string levels)
    {
        // Dives are printed on another thread.
        var found = await Task.Run(() => new WindowTextDirections().GetLevels(text));
        Assert.Equal(levels, string.Concat(found));
    }
}
