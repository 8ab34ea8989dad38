/*
 * Makes a list of plausible dives by arithmetic on the dive's number alone, so that the same count
 * gives the same dives each time. Places, computers, modes and buddies are picked by remainders
 * with different steps, which mixes their combinations for filters and groupings.
 */
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>As many dives as a test wants, with what lists, filters and figures read of them, but without profiles.</summary>
public static class DivingLife
{
    private static readonly (string Location, string Site)[] Places =
    [
        ("North Bay", "Anvil Wall"), ("North Bay", "The Saddle"), ("Marsa Keel", "Lantern Reef"), ("Outer Bank", "Wreck of the Ostrea"),
        ("East Ramp", "Slate Quarry"), ("Marsa Keel", "Blue Step"), ("Outer Bank", "Seagrass Slope"), ("South Pier", "Lighthouse Drop"),
    ];

    private static readonly (int Product, long Serial)[] Computers = [(FinalLog.VARROW2_PRODUCT, 0x1C8E5D04), (FinalLog.TALVIN_PRODUCT, 0x31F4A82C), (FinalLog.QUILLET3_PRODUCT, 0x2B90F7A1)];

    private static readonly int[] Modes = [DiveLogModeUtils.MODE_OC_TEC, DiveLogModeUtils.MODE_OC_REC, DiveLogModeUtils.MODE_CC_BO_2];

    private static readonly string[] Buddies = ["Ines, Tomasz", "Ann Lee", "Mia", ""];

    /// <summary>Numbered from 1, the oldest first, two a day.</summary>
    public static DiveLog[] Of(int count) => [.. Enumerable.Range(1, count).Select(Dive)];

    private static DiveLog Dive(int number)
    {
        // The integer division puts two numbers on one day and the next two a week later; the even
        // one starts five hours after the odd, plus some minutes. Dives 3 and 4 fall seven days
        // after the first, at 09:33 and 14:40.
        var start = new DateTime(2012, 4, 7, 9, 12, 0).AddDays((number - 1) / 2 * 7).AddHours(number % 2 == 0 ? 5 : 0).AddMinutes(number * 7 % 50);
        // The computer changes at each multiple of 40: dives 1 to 39 have the first, 40 to 79 the
        // second, and 120 returns to the first.
        var (product, serial) = Computers[number / 40 % Computers.Length];
        var (location, site) = Places[number * 5 / 3 % Places.Length];
        var id = $"{serial % 1000}{number}";
        // The remainders below keep depths from 8 to 59.9 m and times from 1,500 to 5,399 seconds.
        return new DiveLog
        {
            DiveID = id,
            DiveLogHeader = new DiveLogHeader { DiveNumber = number, ComputerSerialNumber = serial, Mode = Modes[number / 13 % Modes.Length], LogVersion = 14 },
            DiveLogFooter = new DiveLogFooter { MaxDiveDepth = 8 + number * 37 % 520 / 10f, DiveTimeInSeconds = 1_500 + number * 173 % 3_900 },
            FinalLog = new FinalLog { Product = product, LogVersion = 14 },
            DiveLogDetails = new DiveLogDetails(id)
            {
                SerialNumber = DiveLogSerialNumberUtil.SerialNumberToHex((uint)serial),
                DiveDate = start,
                DiveNumber = new XMLNode($"{number}"),
                Location = new XMLNode(location),
                Site = new XMLNode(site),
                Buddy = new XMLNode(Buddies[number % Buddies.Length]),
                Notes = new XMLNode(number % 9 == 0 ? "Two eagle rays passed under us at the first switch. Hung the last stop on the reef edge, no swell." : ""),
            },
        };
    }
}
