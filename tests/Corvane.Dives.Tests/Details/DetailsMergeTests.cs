/*
 * Checks how DetailsMerge brings two copies of a dive's details together, so that later edits stay
 * and copies end alike in whatever order they meet. Most tests write a field as "text@seconds",
 * turn it into a node with Read, merge, and turn the result back with Write. Meet changes its
 * first copy and leaves the second as it was. Two tests make random edits from numbered seeds and
 * compare the outcome with their own notes or with other orders of merging; a failure names its
 * seed, with which the run can be repeated.
 */
using System.Globalization;

namespace Corvane.Dives.Tests;

public sealed class DetailsMergeTests
{
    /// <summary>
    /// Two more than have fields of their own, so that random edits also reach tanks whose
    /// pressures stand in the profile alone.
    /// </summary>
    private const int Tanks = 6;

    /// <summary>The first tanks, whose pressures the details have as texts of their own.</summary>
    private const int TanksWithOwnFields = 4;

    /// <summary>
    /// The start and number that the log itself holds. Fresh gives them to a copy without any edit
    /// time.
    /// </summary>
    private static readonly RecordedFacts Recorded = new(new(2024, 5, 1, 10, 20, 0, DateTimeKind.Utc), "12");

    /// <summary>In each row two copies, and what both must become whichever meets the other. "text@time", and nothing for what nobody has edited.</summary>
    [Theory]
    [InlineData("Notes", "reef@2", "wreck@1", "reef@2")]
    [InlineData("Notes", "@2", "wreck@1", "@2")]
    [InlineData("Notes", "@2", "wreck@2", "wreck@2")]
    [InlineData("Notes", "reef@2", "wreck@2", "wreck@2")]
    [InlineData("Notes", "reef", "", "reef")]
    [InlineData("DiveNumber", "12@2", "115@2", "115@2")]
    [InlineData("DiveNumber", "12@3", "115@2", "12@3")]
    [InlineData("DiveNumber", "12", "", "12")]
    public void Of_each_text_the_last_edit_stays(string field, string one, string other, string merged)
    {
        // Equal times need a rule that does not depend on who is merging: "wreck" wins over "reef"
        // and over an empty text. For the dive number 115 wins over 12, though as plain text "12"
        // sorts after "115"; 12 is also the recorded number. A later edit back to 12 still wins,
        // as 12@3 against 115@2 shows.
        Assert.Equal(merged, Merge(one, other));
        Assert.Equal(merged, Merge(other, one));

        string Merge(string mine, string theirs)
        {
            var (here, there) = (With(mine), With(theirs));
            Meet(here, there);
            return Write(DetailsField.All.Single(known => known.Name == field).Of(here));
        }

        DiveLogDetails With(string text)
        {
            var details = Fresh();
            DetailsField.All.Single(known => known.Name == field).Set(details, Read(text));
            return details;
        }
    }

    /// <summary>In each row what is stored and what comes in: from another log book, or as another program's file tells it.</summary>
    [Theory]
    [InlineData("Notes", "reef@1", "wreck@2", "wreck@2", "reef@1")]
    [InlineData("Notes", "reef@2", "wreck@2", "reef@2", "reef@2")]
    [InlineData("Notes", "reef", "wreck", "reef", "reef")]
    [InlineData("Notes", "", "wreck@2", "wreck@2", "wreck@2")]
    [InlineData("Notes", "@1", "wreck@2", "wreck@2", "@1")]
    [InlineData("DiveNumber", "115@1", "12@2", "115@1", "115@1")]
    [InlineData("TankProfileData", "a", "b", "a", "a")]
    public void What_is_stored_stays_unless_a_later_edit_comes_in(string field, string stored, string arriving, string fromLogBook, string fromFile)
    {
        Assert.Equal(fromLogBook, Import(isTold: false));
        Assert.Equal(fromFile, Import(isTold: true));

        string Import(bool isTold)
        {
            var known = DetailsField.All.Single(known => known.Name == field);
            var (here, there) = (Fresh(), Fresh());
            known.Set(here, Read(stored));
            known.Set(there, Read(arriving));
            // In a plain merge the higher data version wins between tanks without edit times. Here
            // the arriving copy has it, so the row "a", "b" shows that the stored tanks stay
            // nevertheless.
            there.DataVersion++;
            DetailsMerge.Merge(here, there, new(() => Recorded), new(Staying: here, Told: isTold ? there : null));
            return Write(known.Of(here));
        }
    }

    /// <summary>A start is written as minutes after the log's own, then what "DateAndTime" says, and when.</summary>
    [Theory]
    [InlineData("5 5@3", "9 9@2", "5 5@3")]
    [InlineData("0 -@0", "9 9@2", "9 9@2")]
    [InlineData("0 0@3", "9 9@2", "0 0@3")]
    // An older installation changes the date alone.
    [InlineData("7 5@3", "5 5@3", "7 7@4")]
    [InlineData("7 -@0", "0 -@0", "7 7@1")]
    [InlineData("7 5@3", "9 9@5", "9 9@5")]
    // It may also have taken the date from the log once more.
    [InlineData("0 5@3", "9 9@2", "5 5@3")]
    [InlineData("0 0@3", "9 9@3", "9 9@3")]
    public void The_start_that_was_put_right_last_stays(string one, string other, string merged)
    {
        // Where the date and the text differ, the date counts as an edit one second after the
        // text: "7 5@3" becomes 7@4, which beats 5@3 but loses to 9@5. A date of 0 is the log's
        // own start and no such edit, so in "0 5@3" the text wins and the date becomes 5 again.
        Assert.Equal(merged, Merge(one, other));
        Assert.Equal(merged, Merge(other, one));

        static string Merge(string mine, string theirs)
        {
            var details = Start(mine);
            Meet(details, Start(theirs));
            var written = DateTime.Parse(details.DateAndTime.Value!, CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind);
            return $"{Minutes(details.DiveDate)} {Minutes(written)}@{details.DateAndTime.Timestamp.Ticks / TimeSpan.TicksPerSecond}";
        }

        static DiveLogDetails Start(string start)
        {
            // "5 5@3" falls into 5, 5 and 3. A "-" leaves the text unwritten, and time 0 is the
            // default, which means never edited.
            var parts = start.Split(' ', '@');
            var details = Fresh();
            details.DiveDate = Recorded.Start.AddMinutes(int.Parse(parts[0], CultureInfo.InvariantCulture));
            if (parts[1] != "-") details.DateAndTime.Value = Recorded.Start.AddMinutes(int.Parse(parts[1], CultureInfo.InvariantCulture)).ToString("o", CultureInfo.InvariantCulture);
            details.DateAndTime.Timestamp = Seconds(parts[2]);
            return details;
        }

        static double Minutes(DateTime time) => (time - Recorded.Start).TotalMinutes;
    }

    /// <summary>Older installations send what they have worked out in their own way. That must not come back, nor be answered each time.</summary>
    [Theory]
    [InlineData("a", "b", "a", true)]
    [InlineData("b", "a", "b", true)]
    [InlineData("a", "b@1", "b@1", false)]
    [InlineData("a@1", "b", "a@1", false)]
    public void Tanks_that_an_earlier_version_has_worked_out_are_no_news(string later, string earlier, string merged, bool areSame)
    {
        DiveLogDetails Later() => new("7") { DataVersion = 4, TankProfileData = Read(later) };
        DiveLogDetails Earlier() => new("7") { DataVersion = 3, TankProfileData = Read(earlier) };
        // Meet changes its first copy, so the second meeting below needs a Later that has not met
        // anybody. For the same reason AreSame is asked before either.
        var (here, there) = (Later(), Earlier());
        Assert.Equal(areSame, DetailsMerge.AreSame(here, there));
        Meet(here, Earlier());
        Meet(there, Later());
        Assert.Equal((merged, merged), (Write(here.TankProfileData), Write(there.TankProfileData)));
    }

    /// <summary>Some installations edit their copies and meet the one in the cloud in a random order, until a round changes nothing.</summary>
    [Fact]
    public void However_copies_meet_all_come_to_the_last_edits()
    {
        for (var seed = 0; seed < 2000; seed++)
        {
            var random = new Random(seed);
            var copies = Enumerable.Range(0, 4).Select(_ => WithTanks()).ToArray();
            // The first copy is the cloud's and the other three belong to installations. For each
            // edited field, last keeps the latest time and the texts typed at that time; any of
            // these may win, since the clocks cannot tell them apart.
            var (cloud, last) = (copies[0], new Dictionary<string, (DateTime Time, HashSet<string> Texts)>());
            for (var step = 0; step < 12; step++)
            {
                var copy = copies[random.Next(1, copies.Length)];
                if (random.Next(3) == 0) MeetCloud(copy);
                else Edit(copy);
            }

            // The first round brings the remaining edits to the cloud, and the second takes them
            // to the copies that met it too early.
            for (var round = 0; round < 2; round++)
            {
                foreach (var copy in copies.Skip(1).OrderBy(_ => random.Next())) MeetCloud(copy);
            }

            Assert.All(copies.Skip(1), copy => Assert.True(DetailsMerge.AreSame(cloud, copy), $"Seed {seed} ends with different copies."));
            foreach (var (field, (time, texts)) in last)
            {
                var text = DetailsField.All.Single(known => known.Name == field).Of(cloud);
                Assert.True(text.Timestamp == time && texts.Contains(text.Value ?? ""),
                    $"Seed {seed} has lost {field}: \"{text.Value}\" of {text.Timestamp:T}, not {string.Join(" or ", texts)} of {time:T}.");
            }

            // An edit may have changed a pressure field and not the profile, so merging must have
            // carried it over for the four tanks that have both.
            var shown = TankProfileSerializer.ConvertStringToTankProfileData(cloud.TankProfileData.Value)!.TankData;
            Assert.All(shown.Take(TanksWithOwnFields).Index(), tank => Assert.Equal(cloud.TankPressures(tank.Index).Start.Value, tank.Item.StartPressurePSI));

            void MeetCloud(DiveLogDetails copy)
            {
                var theirs = DetailsMerge.Copy(cloud);
                Meet(copy, cloud);
                // Merging must not touch the copy it reads from; otherwise the cloud would change
                // before anything is sent to it.
                Assert.True(DetailsMerge.AreSame(theirs, cloud));
                // A copy of its own, so that later edits of the installation do not reach the
                // cloud without a meeting.
                cloud = DetailsMerge.Copy(copy);
            }

            void Edit(DiveLogDetails copy)
            {
                // Four possible seconds make equal times and clocks that run behind frequent.
                var time = new DateTime(2024, 6, 1, 0, 0, random.Next(4));
                if (random.Next(3) == 0)
                {
                    var start = Recorded.Start.AddMinutes(random.Next(3));
                    (copy.DiveDate, copy.DateAndTime) = (start, new(start.ToString("o", CultureInfo.InvariantCulture)) { Timestamp = Later(copy.DateAndTime, time) });
                    Note(nameof(DiveLogDetails.DateAndTime), copy.DateAndTime);
                    return;
                }

                if (random.Next(3) == 0)
                {
                    // Older installations edit the pressure alone, newer ones the profile too.
                    var (tank, profile) = (random.Next(TanksWithOwnFields), copy.TankProfileData);
                    var typed = copy.TankPressures(tank).Start;
                    (typed.Value, typed.Timestamp) = ($"{random.Next(1000, 1003)}", Later(typed, time));
                    Note($"Tank{tank + 1}PressureStart", typed);
                    // Half of these edits stop here as an older installation does, and leave the
                    // profile with the former pressure.
                    if (random.Next(2) == 0) return;
                    var tanks = TankProfileSerializer.ConvertStringToTankProfileData(profile.Value)!;
                    tanks.TankData[tank].StartPressurePSI = typed.Value;
                    (profile.Value, profile.Timestamp) = (tanks.ToJson(), Later(profile, typed.Timestamp));
                    return;
                }

                var field = new[] { nameof(DiveLogDetails.Notes), nameof(DiveLogDetails.DiveNumber) }[random.Next(2)];
                var text = DetailsField.All.Single(known => known.Name == field).Of(copy);
                (text.Value, text.Timestamp) = (new[] { "", "12", "13", "14" }[random.Next(4)], Later(text, time));
                Note(field, text);
            }

            void Note(string field, XMLNode text)
            {
                // A later time starts a new set of texts, an equal one adds to it, and an earlier
                // one is left out: it comes from a copy that had not heard of the later edit. If
                // the field is new, known is empty until it is assigned here.
                if (!last.TryGetValue(field, out var known) || text.Timestamp > known.Time) last[field] = known = (text.Timestamp, []);
                if (text.Timestamp == known.Time) known.Texts.Add(text.Value ?? "");
            }
        }
    }

    /// <summary>Three installations edit some tanks of a dive, one of them perhaps with an older version. Then their copies meet in every order.</summary>
    [Fact]
    public void In_whatever_order_copies_meet_the_tanks_come_to_the_same()
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var random = new Random(seed);
            var (one, other, third) = (Edited(random), Edited(random), Edited(random));
            var merged = Merged(Merged(one, other), third);
            // For each tank the merged time must be the latest of the three: times 0, 5 and 3 give
            // 5.
            Assert.Equal(new[] { one, other, third }.Select(GasTimes).Aggregate((times, more) => [.. times.Zip(more, Math.Max)]), GasTimes(merged));
            // Swapping the two sides, grouping the three differently, or meeting the same copy
            // again must change nothing.
            Assert.All([Merged(Merged(other, one), third), Merged(one, Merged(other, third)), Merged(Merged(third, one), other), Merged(merged, merged), Merged(merged, other)],
                again => Assert.True(Show(merged) == Show(again), $"Seed {seed}:\n{Show(merged)}\n{Show(again)}"));
        }

        static DiveLogDetails Merged(DiveLogDetails mine, DiveLogDetails theirs)
        {
            var merged = DetailsMerge.Copy(mine);
            Meet(merged, theirs);
            return merged;
        }

        // Read has to give a time even to tanks that were stored without one, or Value throws.
        static long[] GasTimes(DiveLogDetails details) => [.. TankEdits.Read(details.TankProfileData)!.TankData.Select(tank => tank.GasEdited!.Value)];

        // Whoever has them from an older installation has no times in them.
        static string Show(DiveLogDetails details)
            => $"{details.TankProfileData.Timestamp:O} {TankEdits.Read(details.TankProfileData).ToJson()} "
                + string.Join(' ', Enumerable.Range(0, TanksWithOwnFields).Select(tank => details.TankPressures(tank).Start.Value));

        static DiveLogDetails Edited(Random random)
        {
            var details = WithTanks();
            details.DataVersion = (uint)random.Next(4, 6);
            for (var edit = random.Next(4); edit > 0; edit--) EditTank(details, random);
            return details;
        }
    }

    [Fact]
    public void A_text_that_is_missing_was_never_edited_and_all_times_are_UTC()
    {
        var details = """{"DiveID":"7","DiveDate":"2024-05-01T10:20:30+02:00","Notes":null,"Site":{"Value":"Reef","Timestamp":"2024-05-01T10:20:30.1234567"}}""".FromJson<DiveLogDetails>()!;
        // The missing text becomes an empty one without a time. 10:20:30 at +02:00 becomes 8:20:30
        // UTC, while the site's time names no zone, so it keeps its hour and is cut to
        // milliseconds. DateTime's equality ignores the kind, which is why that is compared
        // separately.
        DetailsMerge.Complete(details);
        Assert.Equal(("", default), (details.Notes.Value, details.Notes.Timestamp));
        Assert.Equal((new DateTime(2024, 5, 1, 8, 20, 30), DateTimeKind.Utc), (details.DiveDate, details.DiveDate.Kind));
        Assert.Equal(new DateTime(2024, 5, 1, 10, 20, 30, 123), details.Site.Timestamp);
    }

    /// <summary>Older installations edit the pressures of their own fields, and newer ones the tank profile.</summary>
    [Fact]
    public void A_pressure_typed_last_is_in_the_tank_profile_whichever_copy_brings_it()
    {
        foreach (var isMine in new[] { true, false })
        {
            var (typed, profiled) = (Fresh(), Fresh());
            typed.Tank1PressureEnd = Read("900@3");
            profiled.TankProfileData = new(new TankProfileData { TankData = [new() { EndPressurePSI = "1000" }] }.ToJson()) { Timestamp = Seconds("2") };
            var (mine, theirs) = isMine ? (typed, profiled) : (profiled, typed);
            // 900 was typed at second 3 and the profile was written at 2, so 900 must replace the
            // profile's 1000 in both directions.
            Meet(mine, theirs);
            Assert.Equal("900", TankProfileSerializer.ConvertStringToTankProfileData(mine.TankProfileData.Value)!.TankData[0].EndPressurePSI);
        }
    }

    /// <summary>An older installation writes all tanks anew, and notes no times. It has not heard of the gas that was chosen here.</summary>
    [Fact]
    public void Of_an_older_installation_only_the_gases_count_that_were_chosen_there()
    {
        var (here, there) = (WithTanks(), WithTanks());
        Choose(here, 1, tank: 0, oxygen: 50, isOlder: false);
        Choose(there, 2, tank: 1, oxygen: 32, isOlder: true);
        Meet(here, there);
        // The older copy is later and has 21 in tank 0, but that gas was not chosen there, so 50
        // stays. 32 was chosen there and comes over.
        Assert.Equal([50, 32, 21, 21, 21, 21], Gases());

        there = DetailsMerge.Copy(here);
        Choose(there, 3, tank: 0, oxygen: 99, isOlder: true);
        Meet(here, there);
        Assert.Equal([99, 32, 21, 21, 21, 21], Gases());

        IEnumerable<int> Gases() => TankEdits.Read(here.TankProfileData)!.TankData.Select(tank => tank.GasProfile!.O2Percent);

        static void Choose(DiveLogDetails details, int second, int tank, int oxygen, bool isOlder)
        {
            var tanks = TankEdits.Read(details.TankProfileData)!;
            (tanks.TankData[tank].GasProfile, tanks.TankData[tank].GasEdited) = (new() { profileIndex = 1, O2Percent = oxygen }, second * 1000);
            // The times of the other tanks go too, also those that this installation had received.
            if (isOlder) tanks.TankData.ForEach(one => one.GasEdited = null);
            details.TankProfileData = new(tanks.ToJson()) { Timestamp = DateTime.UnixEpoch.AddSeconds(second) };
        }
    }

    /// <summary>As the window does it. An older one notes no times in the tanks.</summary>
    private static void EditTank(DiveLogDetails details, Random random)
    {
        var (text, tanks, index) = (details.TankProfileData, TankEdits.Read(details.TankProfileData)!, random.Next(Tanks));
        // Set first, because the tank's own time is taken from it below.
        text.Timestamp = Later(text, new(2024, 6, 1, 0, 0, random.Next(4)));
        var (tank, now, pressure) = (tanks.TankData[index], text.Timestamp.EpochTotalMilliseconds(), $"{random.Next(1000, 1003)}");
        // A gas has its time in the tank, as has the pressure of tanks 4 and 5. The pressures of
        // tanks 0 to 3 have theirs in their own fields, which must therefore change together with
        // the profile.
        if (random.Next(2) == 0) (tank.GasProfile, tank.GasEdited) = (new() { profileIndex = 1, O2Percent = random.Next(30, 33) }, now);
        else if (index >= TanksWithOwnFields) (tank.StartPressurePSI, tank.StartEdited) = (pressure, now);
        else (tank.StartPressurePSI, details.TankPressures(index).Start.Value, details.TankPressures(index).Start.Timestamp) = (pressure, pressure, text.Timestamp);
        if (random.Next(4) == 0) tanks.TankData.ForEach(one => (one.GasEdited, one.StartEdited) = (null, 0));
        text.Value = tanks.ToJson();
    }

    private static DiveLogDetails WithTanks()
    {
        var (details, air) = (Fresh(), new DiveGasProfile { O2Percent = 21 });
        // The time 0 stands for a gas that nobody has chosen; the profile text has no time either,
        // so such copies start out unedited.
        var tanks = Enumerable.Range(0, Tanks).Select(_ => new DiveLogTankData { GasProfile = air, GasEdited = 0 });
        details.TankProfileData.Value = new TankProfileData { GasProfiles = [air], TankData = [.. tanks] }.ToJson();
        return details;
    }

    /// <summary>
    /// An edit is always later than what it replaces, even if the clock is not: at second 2, a
    /// drawn 1 becomes 3.
    /// </summary>
    private static DateTime Later(XMLNode replaced, DateTime time) => time > replaced.Timestamp ? time : replaced.Timestamp.AddSeconds(1);

    /// <summary>
    /// isMineLater is false whichever copy comes first, so it cannot be what makes both directions
    /// agree.
    /// </summary>
    private static void Meet(DiveLogDetails mine, DiveLogDetails theirs) => DetailsMerge.Merge(mine, theirs, new(() => Recorded), isMineLater: false);

    private static DiveLogDetails Fresh() => new("7") { DiveDate = Recorded.Start, DiveNumber = new(Recorded.Number) };

    private static XMLNode Read(string text) => text.Split('@') is [var value, var time] ? new(value) { Timestamp = Seconds(time) } : new(text);

    /// <summary>
    /// The reverse of Read, except that a time of 0 is left out, since it equals the default.
    /// </summary>
    private static string Write(XMLNode text) => text.Timestamp == default ? text.Value ?? "" : $"{text.Value}@{text.Timestamp.Ticks / TimeSpan.TicksPerSecond}";

    /// <summary>
    /// Counted from the first moment a DateTime can hold, so that "0" is the default time.
    /// </summary>
    private static DateTime Seconds(string seconds) => new(long.Parse(seconds, CultureInfo.InvariantCulture) * TimeSpan.TicksPerSecond);
}
