using System.Text;

namespace Corvane.Foundation.Tests;

public class SafeFileNameTests
{
    [Theory]
    [InlineData("../../accounts/other.db", "other.db")]
    [InlineData(@"C:\Users\diver\dives.db", "dives.db")]
    [InlineData("..", "unnamed")]
    [InlineData("folder/", "unnamed")]
    [InlineData("", "unnamed")]
    [InlineData(null, "unnamed")]
    public void A_path_from_elsewhere_keeps_only_its_last_part(string? path, string name)
        => Assert.Equal(name, SafeFileName.FromPath(path));

    [Theory]
    [InlineData("Wreck N/S: 12\" <deep>?", "Wreck N_S_ 12_ _deep__")]
    [InlineData("line\nbreak\0", "line_break_")]
    [InlineData(" Grotte d'Été… 洞窟 ", "Grotte d'Été… 洞窟")]
    [InlineData("dive. . ", "dive")]
    [InlineData("nul", "_nul")]
    [InlineData("COM1.txt", "_COM1.txt")]
    [InlineData("Console.txt", "Console.txt")]
    [InlineData(" \t", "unnamed")]
    public void A_text_becomes_a_name_that_every_system_takes(string text, string name)
        => Assert.Equal(name, SafeFileName.FromText(text));

    [Fact]
    public void A_long_name_is_cut_between_characters_and_keeps_its_extension()
    {
        var name = SafeFileName.FromText("a" + string.Concat(Enumerable.Repeat("🐠", 100)) + ".uddf");

        Assert.Equal("a" + string.Concat(Enumerable.Repeat("🐠", 48)) + ".uddf", name);
        Assert.InRange(Encoding.UTF8.GetByteCount(name), 1, SafeFileName.MaxBytes);
    }
}
