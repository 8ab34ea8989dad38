using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.Tests.DiveComputers;

/// <summary>What a diver types about dive computers.</summary>
public sealed class DiverEntriesTests
{
    [Theory]
    [InlineData("", null)]
    [InlineData("A", "At least 2 characters")]
    [InlineData("Dive 2", null)]
    [InlineData("Ünal #1 *", null)]
    [InlineData("ダイブ・コンピュータ", null)]
    [InlineData("〆切と々", null)]
    [InlineData("Dive ©", "Emojis are not allowed")]
    [InlineData("Dive™", "Emojis are not allowed")]
    [InlineData("No 1\uFE0F\u20E3", "Emojis are not allowed")]
    [InlineData("㊗ Dive", "Emojis are not allowed")]
    [InlineData("🤿 Dive", "Emojis are not allowed")]
    public void A_name_is_empty_or_has_two_characters_and_no_emoji(string name, string? fault) => Assert.Equal(fault, DiveComputerNameTextValidator.FindFault(name));

    /// <summary>Skin tones, joined signs, flags and variations belong to their emoji.</summary>
    [Theory]
    [InlineData("A👩🏽‍🚀B")]
    [InlineData("A❤️‍🔥B")]
    [InlineData("A🇲🇹B")]
    [InlineData("A🏴󠁧󠁢󠁳󠁣󠁴󠁿B")]
    [InlineData("A9️⃣B")]
    public void An_emoji_is_removed_with_all_that_belongs_to_it(string text) => Assert.Equal("AB", DiveComputerNameTextValidator.RemoveEmojis(text));

    [Theory]
    [InlineData("start", "1FF0", "1F80 2000 80")]
    [InlineData("start", "10", "1000 2000 1000")]
    [InlineData("end", "0", "1000 1080 80")]
    [InlineData("end", "FFFFFFFF", "1000 2000 1000")]
    [InlineData("size", "200", "1000 1200 200")]
    [InlineData("size", "FFFFFFFF", "1000 2000 1000")]
    [InlineData("start", "many", "1000 2000 1000")]
    public void A_stretch_of_memory_stays_within_its_limits(string field, string entry, string expected)
    {
        var range = new MemoryRange(0x1000, 0x2000) { IsHex = true };
        Enter(range, field, entry);
        Assert.Equal(expected, $"{range.StartText} {range.EndText} {range.SizeText}");
    }

    [Fact]
    public void Addresses_keep_every_bit_in_both_ways_of_writing_and_a_start_above_the_end_is_no_stretch()
    {
        var range = new MemoryRange(0xC0000000, uint.MaxValue) { IsHex = true };
        Enter(range, "start", "C0000001");
        range.IsHex = false;
        Assert.Equal("3221225473", range.StartText);
        Enter(range, "end", "3221225700");
        Enter(range, "start", "3221225800");
        Assert.Equal((false, ""), (range.CanBeConfirmed, range.SizeText));
    }

    private static void Enter(MemoryRange range, string field, string entry)
    {
        if (field == "start") range.OnStartAddressChanged(entry);
        else if (field == "end") range.OnEndAddressChanged(entry);
        else range.OnSizeValueChanged(entry);
    }
}
