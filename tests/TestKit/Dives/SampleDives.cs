/*
 * Builds made-up dive logs by describing each dive as a plan and letting a simulator work out the
 * record. A plan names the computer, the water, the cylinders and a route of points in minutes and
 * metres; SimulatedDive, or SimulatedFreedives for the freediving session, turns it into a log.
 * Values that depend on the computer or the mode are written by the plan's Settings callback,
 * which gets a RecordedState. Nothing is cached, so calling a method again simulates again. Files
 * wraps the results as log files, with the lake dives together in one memory, while Daily
 * simulates one dive and re-dates copies of it.
 */
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>The dives in the folder samples: made up, but as real ones look.</summary>
public static class SampleDives
{
    /// <summary>
    /// The two numbers are percent of oxygen and of helium, and the rest is nitrogen: 79 percent
    /// here, 37 percent in the trimix wreck's (18, 45).
    /// </summary>
    private static readonly GasMix Air = new(21, 0);
    /// <summary>
    /// Both plans that carry this mix give it a switch depth of 6 m. The simulator adds a margin of
    /// 0.7 m and wants the richest mix allowed, so on the way up the diver is due to change to it
    /// from 6.7 m.
    /// </summary>
    private static readonly GasMix Oxygen = new(100, 0);

    /// <summary>
    /// Records the two reef dives and the partner dive. Their numbers 214, 215 and 231 rise with
    /// their dates, as on one real computer, so a further dive with it needs a number that fits its
    /// date.
    /// </summary>
    internal static readonly DiveComputer LorrinTx = new(FinalLog.LORRIN_PRODUCT, 0x5A21C36F, 17, 35, "15302-01");
    private static readonly DiveComputer Lorrin = new(FinalLog.LORRIN_PRODUCT, 0x4417B0E2, 15, 21, "15301-01");
    private static readonly DiveComputer Varrow2 = new(FinalLog.VARROW2_PRODUCT, 0x1C8E5D04, 15, 84);
    /// <summary>
    /// The Oem value matters beyond the header: SimulatedDive looks at it and adds carbon dioxide
    /// readings at full minutes, so both closed-circuit dives contain such events.
    /// </summary>
    private static readonly DiveComputer Quillet3 = new(FinalLog.QUILLET3_PRODUCT, 0x2B90F7A1, 16, 93, Oem: DiveLogHeader.OEM_IQSUB);
    internal static readonly DiveComputer TalvinTx = new(FinalLog.TALVIN_TX_PRODUCT, 0x6E03D95B, 14, 17);
    internal static readonly DiveComputer Talvin = new(FinalLog.TALVIN_PRODUCT, 0x31F4A82C, 13, 9);
    private static readonly DiveComputer Ovik2 = new(FinalLog.OVIK_2_PRODUCT, 0x0D6B7719, 12, 48);
    private static readonly DiveComputer Quillet = new(FinalLog.QUILLET_PRODUCT, 0x00A3F51E, 10, 71);
    /// <summary>
    /// LakeDive sets this computer for all its dives, so the three logs that Files hands to
    /// OfMemory as one memory name the same computer.
    /// </summary>
    private static readonly DiveComputer Brennic = new(FinalLog.BRENNIC_PRODUCT, 0x00012C7D, 5, 24);

    /// <summary>
    /// Shared by both reef dives, so the afternoon starts in water of the same pressure as the
    /// morning. The surface value also fixes the first temperature recorded, since the simulator
    /// starts the thermometer 2 degrees higher, here at 30.
    /// </summary>
    private static readonly Water RedSea = new(Surface: 28, Bottom: 26, Thermocline: 24, Density: 1030);

    /// <summary>Every file of the folder.</summary>
    public static IReadOnlyList<LogFile> Files() =>
    [
        .. ReefDives().Select(LogFile.Of),
        LogFile.Of(TrimixWreck()),
        LogFile.Of(RebreatherWall()),
        LogFile.Of(Freedives()),
        LogFile.Of(SidemountCave()),
        LogFile.Of(DeepRebreather()),
        LogFile.Of(InterruptedShoreDive()),
        LogFile.Of(KelpForest()),
        LogFile.Of(PartnerReef()),
        LogFile.Of(UnderIce()),
        LogFile.OfMemory(LakeWeekend()),
    ];

    /// <summary>As many dives of an hour as asked for, one a day: the same profile under other dates and numbers.</summary>
    public static IEnumerable<DiveLog> Daily(int count, int firstDay = 0)
    {
        // One simulation serves all the days. In an iterator it runs only when the caller starts
        // to enumerate, and once more for each further enumeration, so keep the results in a list
        // if they are read twice.
        var first = KelpForest();
        foreach (var day in Enumerable.Range(firstDay, count))
        {
            // The round trip through JSON gives each day a header and footer of its own. Without
            // it the additions below would change the first dive itself, and the days would add up
            // from one log to the next.
            var (header, footer) = (first.DiveLogHeader.ToJson().FromJson<DiveLogHeader>()!, first.DiveLogFooter.ToJson().FromJson<DiveLogFooter>()!);
            // Days count from 0 and dive numbers from 1: Daily(3, 5) yields the numbers 6, 7 and
            // 8. A second batch therefore continues the first if firstDay is the number of dives
            // already made.
            header.DiveNumber = footer.DiveNumber = day + 1;
            // Header and footer move by the same number of whole days, 86,400 seconds each, which
            // keeps the length of the dive. Day 2 adds 172,800 seconds to both.
            header.Timestamp += (uint)day * 86_400;
            footer.Timestamp += (uint)day * 86_400;
            // The logs share one final record and one list of samples, so large counts cost little
            // memory, but a change to that list through one log shows in all the others.
            yield return new() { DiveLogHeader = header, DiveLogFooter = footer, FinalLog = first.FinalLog, DiveLogSamples = first.DiveLogSamples };
        }
    }

    /// <summary>Two recreational nitrox dives on one day.</summary>
    public static IEnumerable<DiveLog> ReefDives()
    {
        // Kept as a SimulatedDive and not only as its log, because the afternoon's plan needs the
        // tissues and the oxygen load that this dive ends with.
        var morning = new SimulatedDive(new()
        {
            Computer = LorrinTx,
            Number = 214,
            Start = new(2026, 5, 3, 9, 12, 40),
            HoursFromUtc = 3,
            Water = RedSea,
            Route = [(0, 0), (1.5, 7), (5, 27), (9, 29), (16, 26), (19, 27), (26, 19), (31, 17), (36, 14), (43, 12), (49, 7)],
            Cylinders = [new(new(32, 0), 15, 208, "3F70A1", "T1")],
            Breathing = 15,
            Tags = [new(11, 3), new(23.5, 0, 140), new(41, 3)],
            Settings = state => SetPosition(state, 27.7311f, 34.2573f),
        });
        // The simulator takes the pause from Before and not from the start times, so the two must
        // be kept in step by hand. 145 minutes before 12:34:05 is 10:09:05, or 56 minutes and 25
        // seconds after the morning's start: room for its route of 49 minutes, the ascent and the
        // wait at the surface.
        var afternoon = new SimulatedDive(new()
        {
            Computer = LorrinTx,
            Number = 215,
            Start = new(2026, 5, 3, 12, 34, 5),
            HoursFromUtc = 3,
            Water = RedSea,
            Route = [(0, 0), (2, 9), (4, 18), (12, 21), (17, 17), (24, 18), (33, 13), (38, 10), (47, 9), (56, 6)],
            Cylinders = [new(new(32, 0), 15, 204, "3F70A1", "T1")],
            Breathing = 15.5,
            Before = (morning, 145),
            Tags = [new(28, 3)],
            Settings = state => SetPosition(state, 27.8129f, 34.3217f),
        });
        return [morning.Log, afternoon.Log];
    }

    /// <summary>A decompression dive on trimix with two gas switches.</summary>
    public static DiveLog TrimixWreck() => new SimulatedDive(new()
    {
        Computer = Varrow2,
        Number = 131,
        Start = new(2026, 10, 18, 10, 47, 12),
        HoursFromUtc = 2,
        Water = new(Surface: 19, Bottom: 13, Thermocline: 22, Density: 1028),
        Mode = DiveLogModeUtils.MODE_OC_TEC,
        GradientFactors = (30, 80),
        LastStop = 6,
        Route = [(0, 0), (1, 6), (2, 6), (5, 54), (8, 62), (14, 60), (17, 56), (21, 57), (24, 52)],
        Unrest = 1.2,
        Breathing = 17,
        Cylinders = [new(new(18, 45), 24, 218, "71B04D", "BG"), new(new(50, 0), 11, 203, "8C2E19", "50", SwitchDepth: 21), new(Oxygen, 7, 196, SwitchDepth: 6)],
    }).Log;

    /// <summary>A closed-circuit dive with three oxygen sensors.</summary>
    public static DiveLog RebreatherWall() => new SimulatedDive(new()
    {
        Computer = Quillet3,
        Number = 63,
        Start = new(2026, 8, 22, 8, 31, 50),
        HoursFromUtc = 2,
        Water = new(Surface: 25, Bottom: 15, Thermocline: 28, Density: 1029),
        Mode = DiveLogModeUtils.MODE_CC_BO_2,
        GradientFactors = (50, 80),
        Rebreather = new(new(18, 35)),
        Cylinders = [new(new(18, 35), 11, 205), new(new(50, 0), 11, 210, SwitchDepth: 21)],
        Route = [(0, 0), (1.5, 6), (3, 6), (7, 38), (13, 52), (22, 49), (30, 41), (37, 30), (44, 24), (50, 22)],
        Settings = SetScrubber,
    }).Log;

    /// <summary>Eight freedives in one session.</summary>
    public static DiveLog Freedives() => SimulatedFreedives.Swim(new()
    {
        Computer = Lorrin,
        Number = 42,
        Start = new(2026, 7, 11, 17, 5, 33),
        HoursFromUtc = 2,
        Water = new(Surface: 24, Bottom: 17, Thermocline: 14, Density: 1029),
        Mode = DiveLogModeUtils.MODE_FREEDIVE,
        Route = [(0.1, 8), (2.2, 11), (5, 16), (8.3, 21), (12, 24), (16.2, 26.5), (20.5, 22), (24, 12), (25.5, 0)],
    });

    /// <summary>A sidemount dive in a cave, with a transmitter on each of four cylinders.</summary>
    public static DiveLog SidemountCave() => new SimulatedDive(new()
    {
        Computer = TalvinTx,
        Number = 97,
        Start = new(2025, 11, 28, 11, 20, 8),
        HoursFromUtc = -5,
        Water = new(Surface: 25, Bottom: 25, Density: 1000),
        Mode = DiveLogModeUtils.MODE_OC_TEC,
        GradientFactors = (40, 75),
        Route = [(0, 0), (2, 7), (6, 12), (11, 21), (20, 24), (29, 23), (38, 27), (46, 25), (58, 23), (67, 21), (74, 13), (80, 9)],
        Unrest = 0.9,
        Breathing = 13,
        Cylinders =
        [
            new(new(32, 0), 11, 214, "A40C77", "LT"),
            new(new(32, 0), 11, 211, "A40C81", "RT"),
            new(new(32, 0), 11, 209, "5519E3", "ST"),
            new(Oxygen, 5.7, 188, "60F2B8", "O2", SwitchDepth: 6),
        ],
        Tags = [new(12, 1, 285), new(37.5, 1, 310)],
        Settings = state => state.GTR_Mode = DiveLogHeader.GTR_TANK_1 | DiveLogHeader.GTR_TANK_2,
    }).Log;

    /// <summary>A closed-circuit dive below 100 m.</summary>
    public static DiveLog DeepRebreather() => new SimulatedDive(new()
    {
        Computer = Quillet3,
        Number = 71,
        Start = new(2026, 10, 4, 9, 3, 27),
        HoursFromUtc = 2,
        Water = new(Surface: 22, Bottom: 14, Thermocline: 35, Density: 1029),
        Mode = DiveLogModeUtils.MODE_CC_BO_2,
        GradientFactors = (50, 80),
        LastStop = 6,
        Rebreather = new(new(8, 72), HighSetPoint: 1.2),
        Cylinders = [new(new(8, 72), 12, 220), new(new(18, 50), 12, 215, SwitchDepth: 70), new(new(50, 0), 11, 210, SwitchDepth: 21)],
        Route = [(0, 0), (1.5, 6), (3, 6), (9, 98), (12, 113), (16, 111), (19, 102)],
        Unrest = 1,
        Settings = SetScrubber,
    }).Log;

    /// <summary>An air dive with a few minutes at the surface in its middle.</summary>
    public static DiveLog InterruptedShoreDive() => new SimulatedDive(new()
    {
        Computer = Ovik2,
        Number = 18,
        Start = new(2025, 6, 8, 14, 51, 19),
        HoursFromUtc = 2,
        Water = new(Surface: 17, Bottom: 11, Thermocline: 9, Density: 1024),
        Route = [(0, 0), (3, 5), (8, 11), (13, 12), (16, 5), (17.5, 0), (21.5, 0), (24, 7), (31, 15), (38, 13), (44, 8), (49, 4)],
        Cylinders = [new(Air, 15, 196)],
        Breathing = 19,
        Settings = state => state.OCRecSubMode = DiveLogModeUtils.OC_REC_SUBMODE_AIR,
    }).Log;

    /// <summary>A dive recorded in feet and degrees Fahrenheit.</summary>
    public static DiveLog KelpForest() => new SimulatedDive(new()
    {
        Computer = Talvin,
        Number = 305,
        Start = new(2025, 10, 19, 8, 58, 2),
        HoursFromUtc = -7,
        Water = new(Surface: 15, Bottom: 11, Thermocline: 11, Density: 1025),
        IsImperial = true,
        Route = [(0, 0), (2, 9), (6, 17), (13, 22), (20, 20), (28, 15), (35, 13), (42, 8), (46, 6)],
        Cylinders = [new(new(31, 0), 11.1, 213, "29D5C6", "T1")],
        Breathing = 14.5,
        Settings = state => state.OCRecSubMode = DiveLogModeUtils.OC_REC_SUBMODE_NITROX,
    }).Log;

    /// <summary>A dive with the partner's pumped tank.</summary>
    public static DiveLog PartnerReef() => new SimulatedDive(new()
    {
        Computer = LorrinTx,
        Number = 231,
        Start = new(2026, 5, 30, 10, 15, 44),
        HoursFromUtc = -10,
        Water = new(Surface: 27, Bottom: 26, Density: 1025),
        Mode = DiveLogModeUtils.MODE_AVELO,
        Route = [(0, 0), (3, 8), (8, 15), (17, 18), (25, 14), (33, 12), (41, 8), (45, 6)],
        Cylinders = [new(Air, 10, 282, "3F70A1", "T1")],
        Breathing = 13.5,
        Settings = state =>
        {
            (state.AveloTankSize, state.AveloBodyWeight, state.AveloAdditionalWeight, state.AveloExposureSuitBuoyancy) = (10, 74.5f, 1.5f, 0.9f);
            (state.AveloTidalVolume, state.AveloDiveAverageRMV) = (500, 1_350);
            // Longitudes west of Greenwich are negative. The values above are the same whichever
            // record the callback gets; only the position depends on it.
            SetPosition(state, 20.6352f, -156.4964f);
        },
    }).Log;

    /// <summary>A short dive in water below 0 °C.</summary>
    public static DiveLog UnderIce() => new SimulatedDive(new()
    {
        Computer = Quillet,
        Number = 254,
        Start = new(2026, 2, 21, 12, 8, 55),
        HoursFromUtc = 3,
        Water = new(Surface: -1, Bottom: -1.6, Thermocline: 6, Density: 1027),
        Mode = DiveLogModeUtils.MODE_OC_TEC,
        Route = [(0, 0), (2, 4), (5, 11), (11, 16), (16, 14), (21, 9), (25, 5)],
        Cylinders = [new(Air, 14, 203)],
        Breathing = 20,
    }).Log;

    /// <summary>The memory of an old computer with three dives in it.</summary>
    public static IReadOnlyList<DiveLog> LakeWeekend()
    {
        // Numbers and start times rise from dive to dive, and the returned list keeps that order.
        // No plan here names an earlier dive, so each one starts without any load from the dive
        // before.
        var saturday = LakeDive(406, new(2025, 4, 26, 11, 14, 0), [(0, 0), (3, 10), (8, 25), (15, 31), (21, 27), (27, 18), (34, 11), (39, 6)]);
        var evening = LakeDive(407, new(2025, 4, 26, 16, 40, 0), [(0, 0), (3, 8), (9, 17), (18, 19), (27, 14), (36, 9), (41, 5)]);
        var sunday = LakeDive(408, new(2025, 4, 27, 10, 22, 0), [(0, 0), (4, 14), (9, 33), (14, 36), (19, 30), (25, 21), (32, 12), (37, 7)]);
        return [saturday, evening, sunday];
    }

    /// <summary>
    /// A route has to start at minute 0 and its times have to rise, because the simulator searches
    /// for the leg around the current second. The last point is where the ascent begins, so the
    /// Saturday dive lasts longer than its 39 minutes of route. The surface pressure of 962 mbar,
    /// below that at sea level, also sets the tissues the dive starts with.
    /// </summary>
    private static DiveLog LakeDive(int number, DateTime start, (double, double)[] route) => new SimulatedDive(new()
    {
        Computer = Brennic,
        Number = number,
        Start = start,
        Water = new(Surface: 12, Bottom: 6, Thermocline: 10, Density: 1000, SurfacePressure: 962),
        Mode = DiveLogModeUtils.MODE_OC_TEC,
        GradientFactors = (35, 75),
        Route = route,
        Cylinders = [new(Air, 24, 210)],
        Settings = state => (state.BatteryType, state.InternalBatteryVoltage) = (4, 3.6f),
    }).Log;

    /// <summary>
    /// Fits header and footer alike, and moves the position only for the footer. The drift of
    /// 0.0006 degrees of latitude is about 67 m: a dive begun at 27.7311 north ends at 27.7317, and
    /// half as many degrees further east.
    /// </summary>
    private static void SetPosition(RecordedState state, float latitude, float longitude)
    {
        (state.GnssBuildType, state.GnssStatus) = (1, 3);
        // Copies the record's own time, so Timestamp has to be set before this runs; header and
        // footer then each carry the moment of their own position.
        state.LastGnssUpdateTimestamp = (int)state.Timestamp;
        // Divers seldom come up where they went down.
        var drift = state is DiveLogFooter ? 0.0006f : 0;
        (state.GnssLatitude, state.GnssLongitude) = (latitude + drift, longitude + drift / 2);
    }

    /// <summary>
    /// The header shows a fresh scrubber with 10,800 seconds, or three hours, and the footer 3,900
    /// seconds left, so 115 minutes count as used. These are fixed figures: a longer route does not
    /// change them.
    /// </summary>
    private static void SetScrubber(RecordedState state)
    {
        (state.TotalStackTimeInSeconds, state.RemainingStackTimeInSeconds) = (10_800, state is DiveLogFooter ? 3_900 : 10_800);
        (state.Co2TempEnabled, state.Co2TempWeight) = (1, 78);
    }
}
