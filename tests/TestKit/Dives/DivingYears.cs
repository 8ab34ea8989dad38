/*
 * Builds a diver's logbook from a table of trips and a handful of sample dives. For each trip,
 * Dive simulates two dives a day along the routes that Spot.Swim shapes, and Describe attaches
 * what the diver wrote. Dives merges these with GreatDays, sorts them by time and then numbers
 * them. The differences between dives come from arithmetic on the day of the year, not from
 * chance. The static fields build on those above them and are initialised in the order of the
 * text, so that order has to stay.
 */
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>
/// Five years of a diver who goes to the same few places again and again, with all that she writes about her dives. For pictures of
/// the application.
/// </summary>
public static class DivingYears
{
    /// <summary>
    /// The first dive here is number 384 in the diver's own count, which is kept apart from the
    /// number in the computer's header.
    /// </summary>
    private const int DivesOnPaper = 383;

    private static readonly GasMix Air = new(21, 0);
    private static readonly GasMix Nitrox = new(32, 0);

    /// <summary>
    /// Water.Temperature changes from 4 m above the thermocline to 4 m below it, so the lake cools
    /// from 13 to 6 °C between 5 and 13 m.
    /// </summary>
    private static readonly Water Lake = new(Surface: 13, Bottom: 6, Thermocline: 9, Density: 1000);
    private static readonly Water Sound = new(Surface: 14, Bottom: 11, Thermocline: 15, Density: 1027);
    /// <summary>
    /// With the same temperature above and below, the default thermocline has no effect.
    /// </summary>
    private static readonly Water Cave = new(Surface: 25, Bottom: 25, Density: 1000);
    private static readonly Water RedSea = new(Surface: 28, Bottom: 26, Thermocline: 24, Density: 1030);
    private static readonly Water Island = new(Surface: 25, Bottom: 17, Thermocline: 22, Density: 1029);

    /// <summary>
    /// The last two numbers of a spot are its usual depth in metres and time in minutes, which Swim
    /// varies from dive to dive.
    /// </summary>
    private static readonly Spot EastRamp = new("East Ramp", "Slate Quarry", "Germany", 50.4712, 11.4385, 24, 42)
    {
        Notes = ["Sturgeon at the old crane, not shy at all.", "Visibility 3 m above the thermocline, 12 m below it. Practised switching to the stage."],
    };

    private static readonly Spot SunkenForest = new("Sunken Forest", "Slate Quarry", "Germany", 50.4731, 11.4402, 17, 48)
    {
        Notes = ["Pike between the trunks, and a lot of young perch.", "New drysuit gloves: warm, but the left one lets in a little water."],
    };

    private static readonly Spot Ostrea = new("Wreck of the Ostrea", "Orran", "Scotland", 56.7866, -5.6000, 34, 38)
    {
        Notes = ["Only the upper deck today. The wheelhouse has come down since last year.", "Slack water was half an hour late. Waited at the buoy, then no current at all."],
    };

    private static readonly Spot KelpGully = new("Kelp Gully", "Orran", "Scotland", 56.7352, -5.7935, 16, 55)
    {
        Notes = ["Three curious seals for most of the dive. One took a liking to Tomasz's fins.", "Nudibranchs everywhere once you slow down."],
    };

    private static readonly Spot Lighthouse = new("Lighthouse Drop", "Orran", "Scotland", 56.5443, -5.9964, 29, 44)
    {
        Notes = ["Dead man's fingers from 12 m down, white and orange. Best wall of Orran.", "Big swell on the way back to the boat. Next time from the lee side."],
    };

    private static readonly Spot LanternReef = new("Lantern Reef", "Marsa Keel", "Egypt", 27.7311, 34.2573, 27, 52)
    {
        Notes = ["Turtle at the second pinnacle, then two eagle rays out in the blue.", "Night dive: a Spanish dancer, and lionfish hunting in our lights."],
    };

    private static readonly Spot BlueStep = new("Blue Step", "Marsa Keel", "Egypt", 27.8129, 34.3217, 22, 58)
    {
        Notes = ["Drifted along the step with hardly a fin stroke.", "Anemone city at 14 m. Mia's first dive with her own camera."],
    };

    private static readonly Spot AnvilWall = new("Anvil Wall", "Marsa Keel", "Egypt", 27.7911, 34.2541, 31, 47)
    {
        Notes = ["Grey reef sharks below us at the corner, four of them.", "Current round the corner, turned back at 130 bar."],
    };

    private static readonly Spot Xunal = new("Main Line", "Cenote Xunal", "Mexico", 20.3194, -87.3921, 21, 66)
    {
        Notes = ["Past the second jump to the hall with the white columns. Silt on the left side, stay high.", "Halocline at 17 m, like swimming through oil."],
    };

    private static readonly Spot CorvaWall = new("North Wall", "Isola Corva", "Italy", 38.7051, 13.1874, 30, 49)
    {
        Notes = ["Red gorgonians from 28 m. Barracudas at the end, some two hundred.", "Shakedown dive before the rebreather days."],
    };

    /// <summary>
    /// This site and the next keep the position and country of the wall under an id and name of
    /// their own. They must stand below CorvaWall, which would still be null if they were
    /// initialised first.
    /// </summary>
    private static readonly GeolocationSite BuoyLine = CorvaWall.Site with { UniqueId = "Buoy Line", Name = "Buoy Line" };
    private static readonly GeolocationSite DeepArch = CorvaWall.Site with { UniqueId = "Deep Arch", Name = "Deep Arch" };

    /// <summary>
    /// Each row gives the first day, the number of days and the hours from UTC, then computer,
    /// water, gas, buddies and spots. A row yields two dives for each day, and these 50 days make
    /// 100 dives. Buddies and spots are taken in turn independently, so lists of different lengths
    /// give changing pairs. The rows may stand in any order, as Dives sorts the result.
    /// </summary>
    private static readonly Trip[] Trips =
    [
        new(new(2022, 7, 2), 2, 2, SampleDives.Talvin, Lake, Air, ["Ann", "Ann, Tomasz"], [EastRamp, SunkenForest]),
        new(new(2022, 9, 17), 4, 1, SampleDives.Talvin, Sound, Air, ["Tomasz"], [Lighthouse, KelpGully]),
        new(new(2023, 4, 22), 5, 2, SampleDives.Talvin, RedSea, Nitrox, ["Mia", "Mia, Ann"], [BlueStep, LanternReef]),
        new(new(2023, 8, 12), 3, 2, SampleDives.Talvin, Island, Nitrox, ["Jonas"], [CorvaWall]),
        new(new(2024, 5, 11), 2, 2, SampleDives.Talvin, Lake, Air, ["Tomasz"], [EastRamp, SunkenForest]),
        new(new(2024, 6, 22), 4, 1, SampleDives.Talvin, Sound, Nitrox, ["Tomasz, Ann", "Tomasz"], [KelpGully, Lighthouse, Ostrea]),
        new(new(2024, 10, 5), 6, 2, SampleDives.Talvin, RedSea, Nitrox, ["Mia", "Mia, Jonas"], [LanternReef, BlueStep, AnvilWall]),
        new(new(2025, 3, 29), 2, 2, SampleDives.Talvin, Lake, Air, ["Ann"], [SunkenForest, EastRamp]),
        new(new(2025, 6, 7), 3, 1, SampleDives.LorrinTx, Sound, Nitrox, ["Tomasz"], [Ostrea, KelpGully, Lighthouse]),
        new(new(2025, 9, 11), 3, 1, SampleDives.LorrinTx, Sound, Nitrox, ["Tomasz, Ann"], [KelpGully, Lighthouse, Ostrea]),
        new(new(2025, 11, 25), 3, -5, SampleDives.TalvinTx, Cave, Nitrox, ["Jonas"], [Xunal]),
        new(new(2026, 4, 29), 4, 3, SampleDives.LorrinTx, RedSea, Nitrox, ["Mia", "Mia, Tomasz"], [AnvilWall, LanternReef, BlueStep]),
        new(new(2026, 6, 20), 3, 1, SampleDives.LorrinTx, Sound, Nitrox, ["Tomasz", "Ann"], [Lighthouse, Ostrea, KelpGully]),
        new(new(2026, 8, 20), 2, 2, SampleDives.LorrinTx, Island, Nitrox, ["Jonas"], [CorvaWall]),
        new(new(2026, 10, 2), 2, 2, SampleDives.LorrinTx, Island, Nitrox, ["Jonas, Tomasz"], [CorvaWall]),
        new(new(2026, 11, 14), 2, 1, SampleDives.LorrinTx, Lake, Air, ["Ann, Mia", "Ann"], [EastRamp, SunkenForest]),
    ];

    /// <summary>
    /// Trips share spots, hence Distinct. The two sites at the end belong to no trip, but dives of
    /// GreatDays refer to them.
    /// </summary>
    public static IEnumerable<GeolocationSite> Sites => Trips.SelectMany(trip => trip.Spots).Select(spot => spot.Site).Append(BuoyLine).Append(DeepArch).Distinct();

    /// <summary>With their details, the oldest first. The dives before these are on paper.</summary>
    public static IReadOnlyList<DiveLog> Dives()
    {
        // Sorting has to come before numbering, because the sample dives fall between the trips
        // and the numbers must rise with time.
        DiveLog[] dives = [.. Trips.SelectMany(Dive).Concat(GreatDays()).OrderBy(dive => dive.DiveLogHeader.Timestamp)];
        // Describe leaves the number out, as it depends on the place in the whole list, but it
        // must have run for each dive so that there are details to write to. The 107 dives get the
        // numbers 384 to 490.
        for (var i = 0; i < dives.Length; i++) dives[i].DiveLogDetails!.DiveNumber = Write(dives[i], $"{DivesOnPaper + i + 1}");
        return dives;
    }

    /// <summary>The sample dives that fit into these years.</summary>
    private static IEnumerable<DiveLog> GreatDays()
    {
        // Read into an array so that both reef dives come from one enumeration; fewer than two
        // would fail at the index below.
        var reef = SampleDives.ReefDives().ToArray();
        return
        [
            Describe(SampleDives.TrimixWreck(), Ostrea.Site, "Tomasz, Ann", """
                Down the shot line to the stern at 61 m. The engine room is open now: the telegraph is still on the wall, with two conger eels behind it.

                Hung the last stop on the lazy shot, no swell. Next time a second light for the winch.
                """),
            Describe(SampleDives.SidemountCave(), Xunal.Site, "Jonas", "Both jumps. The restriction is easier on its right side."),
            Describe(reef[0], LanternReef.Site, "Mia, Tomasz", "A turtle asleep under a table coral, and two mantas at the cleaning station!"),
            Describe(reef[1], BlueStep.Site, "Mia", "Slow and shallow after the morning. A frogfish, finally."),
            Describe(SampleDives.Freedives(), BuoyLine, "Mia", "The sixth was my deepest yet, and it felt easy."),
            Describe(SampleDives.RebreatherWall(), CorvaWall.Site, "Jonas", "First dive with the new cells. All three within 0.02 bar."),
            Describe(SampleDives.DeepRebreather(), DeepArch, "Jonas, Tomasz", "The arch at 113 m, at last. Black coral on both pillars."),
        ];
    }

    /// <summary>Two dives a day, each a little different.</summary>
    private static IEnumerable<DiveLog> Dive(Trip trip)
    {
        // Holds the dive before across the turns of the loop. An odd turn follows the morning of
        // the same day, so the null is not read: turn 0 is even.
        SimulatedDive? morning = null;
        for (var i = 0; i < trip.Days * 2; i++)
        {
            // Serves both as the number on the dive computer and as the seed of all variation
            // below. A trip that starts on day 183 of the year has 183, 184, 185 and so on.
            var number = trip.FirstDay.DayOfYear + i;
            var spot = trip.Spots[i % trip.Spots.Length];
            var isSecond = i % 2 == 1;
            // The start below counts minutes from midnight, 555 for the morning and 805 for the
            // afternoon, plus a shift by number. Numbers 183 and 184 start at 09:16:39 and
            // 13:33:52. The second dive is simulated with the first one's dive and 180 minutes at
            // the surface, a fixed figure that doesn't follow from the start times.
            var dive = new SimulatedDive(new()
            {
                Computer = trip.Computer,
                Number = number,
                Start = trip.FirstDay.AddDays(i / 2).AddMinutes((isSecond ? 805 : 555) + number * 7 % 40).AddSeconds(number * 13 % 60),
                HoursFromUtc = trip.HoursFromUtc,
                Water = trip.Water,
                Route = spot.Swim(number, isSecond),
                Cylinders = [new(trip.Gas, 12, 200 + number * 3 % 17, "3F70A1", "T1")],
                Breathing = 13 + number % 4,
                Settings = state => state.OCRecSubMode = trip.Gas == Air ? DiveLogModeUtils.OC_REC_SUBMODE_AIR : DiveLogModeUtils.OC_REC_SUBMODE_NITROX,
                Before = isSecond ? (morning!, 180) : null,
            });
            morning = dive;
            // Every third dive has no notes. The others walk through the notes of their spot, with
            // the trip's length as an offset: in a trip of five days, turn 0 takes the first note
            // and turn 1 the second.
            yield return Describe(dive.Log, spot.Site, trip.Buddies[i % trip.Buddies.Length], i % 3 == 2 ? "" : spot.Notes[(i + trip.Days) / 2 % spot.Notes.Length]);
        }
    }

    /// <summary>
    /// Changes the given log and returns the same object. Details that it had before are replaced
    /// as a whole.
    /// </summary>
    private static DiveLog Describe(DiveLog dive, GeolocationSite site, string buddy, string notes)
    {
        // Goes by latitude and not by the simulated water: Germany and Scotland count as cold,
        // Italy, Egypt and Mexico as warm. Weather, dress, weight and visibility all follow from
        // it.
        var isCold = site.Latitude > 45;
        // Decided by the recorded mode, not by the depth reached.
        var isDeep = dive.DiveLogHeader.Mode == DiveLogModeUtils.MODE_OC_TEC;
        // Compares the text with the location of East Ramp and Sunken Forest, so renaming it there
        // must be repeated here.
        var isLake = site.Location == "Slate Quarry";
        dive.DiveLogDetails = new(DiveLogSerialNumberUtil.GetDiveID(dive))
        {
            DiveDate = StartOf(dive),
            GnssEntryLocation = Write(dive, MapWaypointSerializer.ConvertMapWaypointToString(new MapWaypoint(site))),
            Buddy = Write(dive, buddy),
            Notes = Write(dive, notes),
            Weather = Write(dive, isCold ? "Cloudy" : "Sunny"),
            Environment = Write(dive, isLake ? "Lake/Quarry" : "Ocean/Sea"),
            Platform = Write(dive, isLake ? "Beach/Shore" : "Charter boat"),
            Conditions = Write(dive, isLake ? "" : "Current"),
            Visibility = Write(dive, isCold ? "12 m" : "25 m"),
            AirTemperature = Write(dive, isCold ? "16" : "29"),
            Dress = Write(dive, isCold ? "Dry Suit" : "Wet Suit"),
            Weight = Write(dive, isCold ? "6 kg" : "3 kg"),
            Apparatus = Write(dive, isDeep ? "Doubles" : "Single Tank"),
            TankSize = Write(dive, isDeep ? "2 × 12 L" : "12 L"),
            ThermalComfort = Write(dive, isCold ? "Cool" : "Warm/Neutral"),
            Workload = Write(dive, "Light"),
            Problems = Write(dive, "None"),
            Malfunctions = Write(dive, "None"),
            Symptoms = Write(dive, "No"),
            ExposureToAltitude = Write(dive, "None"),
        };
        return dive;
    }

    /// <summary>What the diver writes about a dive, in the evening of its day.</summary>
    private static XMLNode Write(DiveLog dive, string text) => new(text) { Timestamp = StartOf(dive).Date.AddHours(20) };

    /// <summary>
    /// The timestamp counts the computer's own clock, so the result is local time at the dive site
    /// as it stands. Adding the offset from UTC could move a dive to another day, and with it the
    /// evening that Write puts on the entries.
    /// </summary>
    private static DateTime StartOf(DiveLog dive) => DateTime.UnixEpoch.AddSeconds(dive.DiveLogHeader.Timestamp);

    /// <summary>
    /// Buddies and Spots need at least one entry each, since Dive takes remainders by their
    /// lengths.
    /// </summary>
    private sealed record Trip(DateTime FirstDay, int Days, int HoursFromUtc, DiveComputer Computer, Water Water, GasMix Gas, string[] Buddies, Spot[] Spots);

    /// <summary>A dive site with the usual depth and time there.</summary>
    private sealed record Spot(string Name, string Location, string Country, double Latitude, double Longitude, double Depth, double Minutes)
    {
        /// <summary>
        /// At least one note is needed, for the same reason.
        /// </summary>
        public required string[] Notes { get; init; }

        /// <summary>
        /// Made once for each spot, so the trips that share a spot share its site too. The name
        /// doubles as the id and therefore has to be unique among the spots.
        /// </summary>
        public GeolocationSite Site { get; } = new() { UniqueId = Name, Name = Name, Location = Location, Country = Country, Latitude = Latitude, Longitude = Longitude };

        public (double Minute, double Depth)[] Swim(int number, bool isSecond)
        {
            // Takes off 0 to 19 %, and a further fifth for the second dive of a day. Number 183 at
            // a spot of 24 m goes to 23.76 m; number 184 as a second dive at 17 m goes to about
            // 12.5 m.
            var depth = Depth * (1 - number * 7 % 20 / 100.0) * (isSecond ? 0.8 : 1);
            // Between 85 and 114 % of the usual time: number 183 at a spot of 42 minutes gets 88
            // %, about 37 minutes.
            var minutes = Minutes * (0.85 + number * 11 % 30 / 100.0);
            (double Time, double Depth)[] way = number % 2 == 0
                ? [(0, 0), (0.06, 0.4), (0.12, 0.95), (0.22, 1), (0.36, 0.86), (0.5, 0.68), (0.62, 0.6), (0.8, 0.36), (1, 0.24)]
                : [(0, 0), (0.05, 0.3), (0.16, 0.8), (0.3, 0.92), (0.42, 1), (0.54, 0.9), (0.66, 0.55), (0.82, 0.4), (1, 0.22)];
            // Scales the fractions to minutes and metres. Both shapes end at 22 or 24 % of the
            // depth and not at the surface, because the simulated computer leads the rest of the
            // way up.
            return Array.ConvertAll(way, point => (point.Time * minutes, point.Depth * depth));
        }
    }
}
