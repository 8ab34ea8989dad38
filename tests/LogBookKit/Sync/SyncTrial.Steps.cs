/*
 * Draws and plays the random events in the simulated life of several installations: edits,
 * deletions, dives taken in, syncs, backups, losses and clock changes. TakeStep lets time pass,
 * plays one drawn event, then gives the copied dive and the gases their turn. Actions send an
 * order through Ask, which replaces the installation's State by that of the answer, so what must
 * be compared with the past is read beforehand. What was written becomes a Word for the judge, and
 * a broken rule throws a TrialFailure. The draws are seeded, so adding or reordering one changes
 * how known seeds go on.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

// What may happen to the installations.
internal sealed partial class SyncTrial
{
    /// <summary>
    /// The dives that the general draws choose from, 0 to 4. The copied dive, 5, has its name in
    /// Ids but is left out here, as it gets its turn in DoWithCopiedDive.
    /// </summary>
    private const int Dives = TrialDives.Foreign + 1;

    private static readonly string[] Ids = [.. Enumerable.Range(0, TrialDives.Copied + 1).Select(TrialDives.NameOf)];

    /// <summary>Number of the first request of a sync that fetches records; those before it only ask what there is.</summary>
    private const int FirstFetch = 5;

    /// <summary>
    /// Counts up with each drawn text that is not empty, so that no two of them are alike and a
    /// lost one can be told from the others.
    /// </summary>
    private int _texts;

    private async Task TakeStep()
    {
        PassTime();
        var installation = Draw(_installations);
        // One number from 0 to 99 picks the event, and the first arm above it wins: 30 is not
        // below 26 but below 39, so a dive is taken in. An arm's share is its distance from the
        // arm before, which is 34 in 100 for SyncInTrouble.
        await (_random.Next(100) switch
        {
            < 26 => ActAsDiver(installation),
            < 39 => TakeIn(installation),
            < 73 => SyncInTrouble(installation),
            < 78 => SyncTogether(),
            < 84 => installation.Backup is null || Chance(0.3) ? BackUp(installation) : PutBack(installation),
            < 86 => BeginEmpty(installation),
            < 89 => SetClock(installation),
            < 91 => LearnTime(installation),
            < 94 => PlayOlderInstallation(),
            _ => NoteWhatIsToGo(installation),
        });
        // Both draw from generators of their own, so their draws do not shift the numbers that the
        // steps get from _random.
        await DoWithCopiedDive();
        await ChooseGas();
    }

    /// <summary>Mostly of the same dive, so that several installations edit its tanks between two syncs.</summary>
    private Task ChooseGas()
    {
        var installation = _installations[_gasRandom.Next(_installations.Count)];
        // Dive 0 comes up in four cases of five: in three of four directly, and in a fifth of the
        // rest.
        var (dive, gas) = (_gasRandom.Next(4) == 0 ? _gasRandom.Next(Dives) : 0, TextState.Gases[_gasRandom.Next(TextState.Gases.Count)]);
        // The gas goes in as the field, with an empty text, for one of the tanks 0 to 5. The dive
        // must have a log here, since Edit relies on finding it.
        return _gasRandom.Next(2) == 0 && installation.State.Find(Ids[dive])?.Log is not null ? Edit(installation, dive, gas, "", _gasRandom.Next(6)) : Task.CompletedTask;
    }

    /// <summary>A dive that comes as its own log here and as its UDDF copy there. What is said about a copy is said about the dive.</summary>
    private Task DoWithCopiedDive()
    {
        var installation = _installations[_copiedRandom.Next(_installations.Count)];
        var dive = installation.State.Find(Ids[TrialDives.Copied]);
        // An arm whose condition fails passes the number on: a 3 without a log here ends at the
        // last arm, and nothing happens.
        return _copiedRandom.Next(10) switch
        {
            < 2 => TakeIn(installation, TrialDives.Copied, _copiedRandom.Next(2) == 0 ? TrialDives.Whole : TrialDives.Exported),
            < 5 when dive?.Log is not null => Edit(installation, TrialDives.Copied, nameof(DiveLogDetails.Notes), $"copied {_copiedRandom.Next()}", tank: 0),
            < 6 when dive?.Log is not null => Edit(installation, TrialDives.Copied, nameof(DiveLogDetails.Buddy), $"copied {_copiedRandom.Next()}", tank: 0),
            // Of a copy alone: that could not reach the dive itself, which this diver has never seen.
            6 when dive?.Log?.Format == "cv-qnf" => Delete(installation, TrialDives.Copied),
            _ => Task.CompletedTask,
        };
    }

    /// <summary>
    /// A quarter of the steps follow without a pause, so that nearly equal times occur too. The
    /// longest leap, 5 to 20 million seconds, is about 58 to 231 days, in which a clock that gains
    /// adds up its error: 19 s a day become 3800 s in 200 days.
    /// </summary>
    private void PassTime()
    {
        var time = TimeSpan.FromSeconds(_random.Next(20) switch
        {
            < 5 => 0,
            < 12 => _random.Next(1, 100),
            < 16 => _random.Next(100, 20_000),
            < 19 => _random.Next(20_000, 500_000),
            _ => _random.Next(5_000_000, 20_000_000),
        });
        if (time.TotalDays >= 1) _steps.Add($"{time.TotalDays:0} days pass.");
        _clock.Advance(time);
    }

    private Task ActAsDiver(TrialInstallation installation) => _random.Next(10) switch
    {
        < 7 => Edit(installation),
        < 8 => SetStart(installation),
        _ => Delete(installation),
    };

    private async Task Edit(TrialInstallation installation, int? which = null)
    {
        // A given dive is taken as it is, without a draw. If none is given and no dive has a log
        // here, nothing is edited.
        if ((which ?? DrawDive(installation)) is not { } dive) return;
        var (field, text) = (Draw(Fields), Chance(0.2) ? "" : $"{++_texts}");
        // One tank that older installations know, and one that they do not.
        await Edit(installation, dive, field, text, _random.Next(TextState.TypedTank, TextState.LastTank + 1));
    }

    private async Task Edit(TrialInstallation installation, int dive, string field, string text, int tank)
    {
        // Copy carries the tank here. TakeIn uses it for the kind of copy, and Sync for the commit
        // at which to kill.
        var order = Order(installation, TrialWork.Edit) with { Dive = dive, Field = field, Text = text, Copy = tank };
        // Read before Ask replaces the state, or the former text could no longer be compared with
        // the written one.
        var before = installation.State.Find(Ids[dive])!;
        Hear(installation, dive, before.TextOf, await Ask(installation, order));
        await Look(installation);
    }

    private async Task SetStart(TrialInstallation installation)
    {
        if (DrawDive(installation) is not { } dive) return;
        // Up to 50 hours to either side of the dive computer's start, in whole minutes. One time
        // in five it is exactly that start, so that an edit can also lead back to it.
        var start = TrialDives.StartOf(dive).AddMinutes(Chance(0.2) ? 0 : _random.Next(-3000, 3000));
        var before = installation.State.Find(Ids[dive])!;
        var order = Order(installation, TrialWork.SetStart) with { Dive = dive, Start = start };
        // The former start is put together from Start and the edit time of DateAndTime, whatever
        // subject is asked for.
        Hear(installation, dive, _ => new($"{before.Start:s}", before.TextOf(nameof(DiveLogDetails.DateAndTime)).Edited), await Ask(installation, order));
        await Look(installation);
    }

    /// <param name="formerTextOf">Gets a subject.</param>
    private void Hear(TrialInstallation installation, int dive, Func<string, TextState> formerTextOf, TrialAnswer answer)
    {
        foreach (var (subject, written) in answer.Written)
        {
            // While a sync works, the dive may have got other texts than those that were seen last.
            if (formerTextOf(subject) is var before && written == before) continue;
            var word = new Word(Ids[dive], subject, written.Text, written.Edited, installation.Name);
            _steps.Add($"{word}{(installation.IsSyncing ? " while it syncs" : "")}");
            // An edit must be at least a second later than the former one, no later than the edit
            // clock or that second, whichever is later, and at most 5 s behind the clock. After a
            // former edit at 12:00:00, a clock at 11:00:00 allows only 12:00:01, and one at
            // 13:00:00 allows 12:59:55 to 13:00:00.
            var latest = answer.EditClock > before.Edited.AddSeconds(1) ? answer.EditClock : before.Edited.AddSeconds(1);
            if (!installation.IsSyncing && (written.Edited < before.Edited.AddSeconds(1) || written.Edited > latest || written.Edited < answer.EditClock.AddSeconds(-5)))
                throw new TrialFailure($"An edit has the wrong time: {word}, after {before}, when its clock said {Show(answer.EditClock)}");
            _judge.Hear(word);
        }
    }

    /// <summary>A sync brings the deletion of a dive, together with something else. While that is on the line, the diver notes something about the dive.</summary>
    private async Task NoteWhatIsToGo(TrialInstallation installation)
    {
        // Both sync first, so that the dive drawn from the other one is likely to be known here as
        // well.
        await Sync(installation);
        var other = Draw([.. _installations.Where(one => one != installation)]);
        await Sync(other);
        if (DrawDive(other) is not { } dive || installation.State.Find(Ids[dive])?.Log is null) return;
        await Delete(other, dive);
        await Edit(other);
        await Sync(other);
        var trouble = new Trouble();
        // The edit comes with request 5 or 6, as the upper bound of Next is excluded. If the sync
        // makes fewer requests, it does not come at all.
        trouble.Events.Add(_random.Next(FirstFetch, FirstFetch + 2), () => Edit(installation, dive));
        await Sync(installation, trouble);
    }

    private async Task Delete(TrialInstallation installation, int? which = null)
    {
        if ((which ?? DrawDive(installation)) is not { } dive) return;
        var before = installation.State.Find(Ids[dive])!;
        var answer = await Ask(installation, Order(installation, TrialWork.Delete) with { Dive = dive });
        if (answer.IsDead) return;
        if (!answer.State!.Deletions.TryGetValue(before.Key, out var time)) throw new TrialFailure($"{installation.Name} has deleted the dive {Ids[dive]} and does not remember it.");
        // One dive can lie under several keys. Reaches gathers those keys of this dive whose
        // deletion is at least as late as this one, so an earlier deletion of another copy is not
        // counted with it.
        var word = new Word(Ids[dive], Word.Deletion, "", time, installation.Name)
        {
            Key = before.Key,
            Reaches = [.. answer.State.Deletions.Where(deletion => deletion.Value >= time && TrialDives.NameOf(deletion.Key) == Ids[dive]).Select(deletion => deletion.Key)],
            KnownLog = before.Log!.Modified,
        };
        _steps.Add($"{word}{(installation.IsSyncing ? " while it syncs" : "")}");
        // The latest edit of a text or change of the log. With a text of 10:00:05 and a log of
        // 10:00:00, a deletion at 10:00:04 fails and one at 10:00:05 passes.
        var known = before.Texts.Values.Select(text => text.Edited).Append(DateTime.UnixEpoch.AddSeconds(before.Log.Modified)).Max();
        if (time < known) throw new TrialFailure($"A deletion is older than what is known of its dive, {Show(known)}: {word}");
        _judge.Hear(word);
        _judge.See(installation.Name, answer.State);
    }

    /// <summary>The installation takes in a dive from the dive computer, or a lesser copy of it.</summary>
    private Task TakeIn(TrialInstallation installation)
        => TakeIn(installation, _random.Next(Dives), Chance(0.6) ? TrialDives.Whole : _random.Next(TrialDives.Transcript, TrialDives.Samples));

    private async Task TakeIn(TrialInstallation installation, int dive, int copy)
    {
        var before = installation.State;
        var answer = await Ask(installation, Order(installation, TrialWork.TakeIn) with { Dive = dive, Copy = copy });
        if (answer.IsDead) return;
        var taken = answer.State!.Find(Ids[dive]);
        var log = taken?.Log ?? throw new TrialFailure($"{installation.Name} has taken in the dive {Ids[dive]} and does not have it.");
        // The same time and hash mean that the log stayed as it was, so the judge hears no new
        // word.
        if (before.Find(Ids[dive])?.Log is { } former && (former.Modified, former.Hash) == (log.Modified, log.Hash))
        {
            _steps.Add($"{installation.Name} has the dive {Ids[dive]} already.");
        }
        else
        {
            var word = new Word(Ids[dive], Word.Log, "", DateTime.UnixEpoch.AddSeconds(log.Modified), installation.Name) { Copy = log, Key = taken.Key };
            _steps.Add($"{word}");
            // A dive that comes back must be at least one second later than the deletion under its
            // key: after 10:00:00, the earliest is 10:00:01.
            if (before.Deletions.TryGetValue(taken.Key, out var deletion) && word.Time < deletion.AddSeconds(1) && !installation.IsSyncing)
                throw new TrialFailure($"A dive is taken in and not later than its deletion, {Show(deletion)}: {word}");
            _judge.Hear(word);
            // Worth is compared only within one format, and only if the former log decodes.
            if (before.Find(Ids[dive])?.Log is { Decodes: true } replaced && replaced.Format == log.Format && replaced.CompareWorth(log) > 0)
                throw new TrialFailure($"A worse log has replaced {replaced}: {word}");
        }

        _judge.SeeAfterLoss(installation.Name, answer.State, word => word.Dive == Ids[dive] && word.Subject == Word.Log);
        _judge.See(installation.Name, answer.State);
    }

    private async Task BackUp(TrialInstallation installation)
    {
        _steps.Add($"{installation.Name} is backed up.");
        // Closed first, so that the files are not in use while they are copied.
        await Close(installation);
        // The step just noted raises the count, so each backup gets a folder of its own: with 12
        // steps, that of A ends in -backup12.
        installation.Backup = $"{installation.Folder}-backup{_steps.Count}";
        CopyFolder(installation.Folder, installation.Backup);
        await Open(installation);
    }

    private async Task PutBack(TrialInstallation installation)
    {
        var onlyLogBook = Chance(0.5);
        _steps.Add($"{installation.Name} gets its backup back{(onlyLogBook ? "" : ", with all that the program keeps")}.");
        await Close(installation);
        // CopyFolder leaves files that the backup lacks, so newer ones would survive without this.
        // When only the log book is put back, the rest of the folder is meant to stay.
        if (!onlyLogBook) Directory.Delete(installation.Folder, recursive: true);
        CopyFolder(installation.Backup!, installation.Folder, onlyLogBook ? $"{ProfileDirectory.DATABASE_NAME}*" : "*");
        await Open(installation);
        // What was learnt after the backup may be gone now, so this is shown to the judge as a
        // loss.
        _judge.SeeAfterLoss(installation.Name, installation.State);
    }

    private async Task BeginEmpty(TrialInstallation installation)
    {
        _steps.Add($"{installation.Name} has lost everything and begins with an empty folder.");
        await Close(installation);
        // The added sign gives a new folder and a new device. The old backup is dropped, so
        // TakeStep has to make another before it can put one back.
        installation.Folder += "+";
        installation.DeviceId += "+";
        installation.Backup = null;
        await Open(installation);
        _judge.SeeAfterLoss(installation.Name, installation.State);
    }

    private Task SetClock(TrialInstallation installation)
    {
        // Nothing is sent. Order reckons the installation's clock from this value, so the next
        // order brings it along.
        installation.IsAhead = DrawClock();
        _steps.Add($"The clock of {installation.Name} is set, and is now {installation.IsAhead} ahead.");
        return Task.CompletedTask;
    }

    private async Task LearnTime(TrialInstallation installation)
    {
        _steps.Add($"{installation.Name} learns the time from the cloud.");
        await Ask(installation, Order(installation, TrialWork.LearnTime));
    }

    private async Task Close(TrialInstallation installation) => await Ask(installation, Order(installation, TrialWork.Close));

    private async Task Look(TrialInstallation installation)
    {
        // While a sync works, the judge waits for the state that Sync shows it at the end.
        if (installation.IsSyncing) return;
        await Ask(installation, Order(installation, TrialWork.Look));
        _judge.See(installation.Name, installation.State);
    }

    private int? DrawDive(TrialInstallation installation)
    {
        // Goes by the state of the last answer. If no dive has a log, nothing is drawn and the
        // callers skip their action.
        int[] dives = [.. Enumerable.Range(0, Dives).Where(dive => installation.State.Find(Ids[dive])?.Log is not null)];
        return dives.Length == 0 ? null : Draw(dives);
    }

    private static void CopyFolder(string from, string to, string files = "*")
    {
        // The pattern applies to file names in every subfolder, and each file keeps its relative
        // path.
        foreach (var file in Directory.GetFiles(from, files, SearchOption.AllDirectories))
        {
            var copy = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy, overwrite: true);
        }
    }
}
