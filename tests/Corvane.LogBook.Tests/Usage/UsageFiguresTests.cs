/*
 * Pins the figures that usage reporting derives from a log book: range labels for dive counts and
 * firmware versions, a summary of filled-in dive details, and the panels a phone user scrolls
 * past. The two range tests call pure static functions. The summary test builds dives through the
 * helper at the end and hands them to the assembler together. The scrolling test feeds positions
 * to one analytics object, whose callback collects the panels told.
 */
using Corvane.Dives;
using Corvane.LogBook.Usage;

namespace Corvane.LogBook.Tests.Usage;

public class UsageFiguresTests
{
    [Theory]
    [InlineData(0, "0")]
    [InlineData(5, "2-5")]
    [InlineData(500, "101-500")]
    [InlineData(1001, "> 1000")]
    public void A_number_of_dives_is_told_as_a_range(int count, string range) => Assert.Equal(range, FirebaseDataAggregationUtil.DiveCountCategory(count));

    /// <summary>
    /// Some versions stand alone: 85 keeps its own label although 61-90 would span it. Without a
    /// name the same 85 is "unknown / failed".
    /// </summary>
    [Theory]
    [InlineData(10, "Lorrin TX", "11-20 dw")]
    [InlineData(21, "hessik", "21 dw")]
    [InlineData(60, "Quillet 3", "61-90 dc")]
    [InlineData(85, "Quillet 3", "85 dc")]
    [InlineData(85, "", "unknown / failed")]
    public void So_is_a_firmware(int version, string name, string range) => Assert.Equal(range, FirebaseDataAggregationUtil.FirmwareCategory(version, name));

    [Fact]
    public void A_summary_counts_which_details_are_filled_in()
    {
        var onlyBuddy = Dive(displayMode: 6, subMode: 1, details => details.Buddy.Value = "Bruno");
        var whole = Dive(displayMode: 6, subMode: 2, details =>
        {
            details.Buddy.Value = details.Location.Value = details.Site.Value = details.Notes.Value = "x";
            details.TankProfileData.Value = TankProfileSerializer.ConvertTankProfileToString(new()
            {
                TankData = [new() { StartPressurePSI = "3000" }, new() { StartPressurePSI = "0" }, new() { StartPressurePSI = "" }],
                CcrTankData = [new() { StartPressurePSI = "2000" }, new() { StartPressurePSI = "2000" }],
            })!;
        });
        // The first five-part lists have a slot per kind of dive: the two dives with display mode
        // 6 land in slots 0 and 1 by their sub mode, the last dive in slot 4.
        var analysis = DiveDetailsAnalysisAssembler.AssembleAnalysis([onlyBuddy, whole, Dive(displayMode: 2, subMode: 0, _ => { })]);
        Assert.Equal([1, 1, 0, 0, 1], analysis.TotalDives);
        Assert.Equal([1, 1, 0, 0, 0], analysis.Buddy);
        Assert.Equal([0, 1, 0, 0, 0], analysis.TanksOneValue);
        Assert.Equal([0, 1, 0, 0, 0], analysis.TanksTwoCCRValues);
        // Index 0 is a section here, not a kind of dive. The levels overlap: the complete dive
        // counts in all three, the one with only a buddy just in the first, giving 2, 1, 1.
        Assert.Equal((2, 1, 1), (analysis.SectionOneField[0], analysis.SectionTwoPlusFields[0], analysis.SectionFull[0]));
        Assert.Single(analysis.ComputerNames);
    }

    [Fact]
    public void A_scrolled_phone_tells_the_panel_in_its_middle()
    {
        var windows = new List<TrackableWindows>();
        MobileDiveDetailsPanel[] panels =
        [
            new(TrackableWindows.SummaryPanel, 0, 300),
            new(TrackableWindows.GasPanel, 300, 300, IsShown: false),
            new(TrackableWindows.GearPanel, 300, 300),
            new(TrackableWindows.ProblemsPanel, 600, 300, IsExpanded: false),
            new(TrackableWindows.ComputerPanel, 900, 300),
        ];
        var scrolled = new MobileDiveDetailsAnalytics(windows.Add);
        // With a view 200 high the middles are 100, 350, 1050, 600 and 1000. At 350 the hidden gas
        // panel gives way to the gear panel, 600 meets a collapsed panel and adds nothing, and
        // 1000 is still the computer panel, which is not told twice.
        foreach (var (value, offset) in new[] { (1.0, 0.0), (0.7, 250), (0.68, 950), (0.5, 500), (0.1, 900) }) scrolled.Follow(value, 200, offset, panels);
        Assert.Equal([TrackableWindows.SummaryPanel, TrackableWindows.GearPanel, TrackableWindows.ComputerPanel], windows);
    }

    private static DiveLog Dive(int displayMode, int subMode, Action<DiveLogDetails> write)
    {
        var details = new DiveLogDetails("1");
        write(details);
        return new()
        {
            DiveLogHeader = new() { DisplayMode = displayMode, OCRecSubMode = subMode },
            FinalLog = new() { Product = FinalLog.LORRIN_PRODUCT },
            DiveLogDetails = details,
        };
    }
}
