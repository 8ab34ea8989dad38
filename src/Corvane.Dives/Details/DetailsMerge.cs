namespace Corvane.Dives;

/// <summary>
/// Brings two copies of a dive's details together, as two installations may have them. Of each text the later edit stays. In
/// whatever order and however often copies are merged, all come to the same in the end.
/// </summary>
public static class DetailsMerge
{
    /// <summary>Merges the other copy into the first, and leaves the other one as it is. So installations merge, and all of them come to the same.</summary>
    /// <param name="recorded">What the dive's log itself says; none when it cannot be read. Read only when it matters.</param>
    /// <param name="isMineLater">Whether my copy was stored later. Decides only between starts that nothing else tells apart.</param>
    /// <param name="report">Gets a line for each text.</param>
    public static void Merge(DiveLogDetails mine, DiveLogDetails theirs, Lazy<RecordedFacts?> recorded, bool isMineLater, ICollection<string>? report = null)
        => Merge(mine, theirs, recorded, import: null, isMineLater, report);

    /// <summary>Merges in the same way what an import brings together.</summary>
    public static void Merge(DiveLogDetails mine, DiveLogDetails theirs, Lazy<RecordedFacts?> recorded, ImportedTexts import)
        => Merge(mine, theirs, recorded, import, isMineLater: import.Staying == mine, report: null);

    /// <summary>Whether both say the same about the dive. What each installation works out for itself does not count.</summary>
    public static bool AreSame(DiveLogDetails one, DiveLogDetails other)
        => one.DiveDate == other.DiveDate && DetailsField.All.All(field => AreSame(field.Of(one), field.Of(other)) || CompareWork(field, one, other) != 0);

    /// <summary>The texts with their edit times, and the start. Nothing that is done to the copy reaches the original.</summary>
    public static DiveLogDetails Copy(DiveLogDetails details)
    {
        var copy = new DiveLogDetails(details.DiveID) { DiveDate = details.DiveDate, DataVersion = details.DataVersion };
        foreach (var field in DetailsField.All) field.Set(copy, field.Of(details).Copy());
        return copy;
    }

    /// <summary>Makes details from outside as good as stored ones: a text that is missing was never edited, and times have whole milliseconds.</summary>
    public static void Complete(DiveLogDetails details)
    {
        foreach (var field in DetailsField.All)
        {
            var text = field.Find(details);
            if (text is null) field.Set(details, new());
            else text.Timestamp = ToUtc(text.Timestamp).AddTicks(-(text.Timestamp.Ticks % TimeSpan.TicksPerMillisecond));
        }

        details.DiveDate = ToUtc(details.DiveDate);
    }

    /// <summary>Needed because a time whose JSON names a zone is read as local time.</summary>
    private static DateTime ToUtc(DateTime time) => DateTimeUtility.HandleDateTimeKindForUtcFromExternalSource(time);

    private static void Merge(
        DiveLogDetails mine, DiveLogDetails theirs, Lazy<RecordedFacts?> recorded, ImportedTexts? import, bool isMineLater, ICollection<string>? report)
    {
        var start = MergeStart(mine, theirs, recorded, import, isMineLater);
        var tanks = mine.TankProfileData.Copy();
        XmlNodeClassMergerTool.XmlNodeClassMerger(mine, theirs, mine, report, field => TakesTheirs(field, mine, theirs, recorded, import));
        start.WriteTo(mine);
        // Only when needed: reading the tanks takes longer than all the rest.
        if (mine.TankProfileData.Timestamp == DateTime.MinValue && OldDiveLogDetailsGasTemporaryLifetimeSupport.CountTyped(mine, areWorkedOut: true) == 0) return;
        // What an import brings may have them from another log of the dive.
        if (import is not null || IsFirst(mine, tanks, theirs)) TankEdits.Join(mine, tanks, theirs.TankProfileData);
        else TankEdits.Join(mine, theirs.TankProfileData, tanks);
    }

    /// <summary>Whether these tanks stay where no diver has edited them.</summary>
    private static bool IsFirst(DiveLogDetails mine, XMLNode tanks, DiveLogDetails theirs)
        => (mine.DataVersion, tanks.Timestamp).CompareTo((theirs.DataVersion, theirs.TankProfileData.Timestamp)) is not 0 and var order
            ? order > 0
            : string.CompareOrdinal(tanks.Value, theirs.TankProfileData.Value) >= 0;

    /// <summary>
    /// What nobody has edited of the tanks is each installation's own work. Above 0 when of two copies with the same edits the first one
    /// has it from a later version, below 0 when the other one has, and 0 for all other texts.
    /// </summary>
    private static int CompareWork(DetailsField field, DiveLogDetails one, DiveLogDetails other)
        => field.Name == nameof(DiveLogDetails.TankProfileData) && HaveSameEdits(one.TankProfileData, other.TankProfileData) ? one.DataVersion.CompareTo(other.DataVersion) : 0;

    private static bool HaveSameEdits(XMLNode tanks, XMLNode others)
        => tanks.Timestamp == others.Timestamp && !string.IsNullOrEmpty(tanks.Value) && !string.IsNullOrEmpty(others.Value);

    private static bool AreSame(XMLNode one, XMLNode other) => one.Timestamp == other.Timestamp && (one.Value ?? "") == (other.Value ?? "");

    private static DiveStart MergeStart(DiveLogDetails mine, DiveLogDetails theirs, Lazy<RecordedFacts?> recorded, ImportedTexts? import, bool isMineLater)
    {
        if (mine.DiveDate == theirs.DiveDate && AreSame(mine.DateAndTime, theirs.DateAndTime) && mine.DateAndTime.Timestamp == DateTime.MinValue)
            return new(mine.DiveDate, mine.DateAndTime.Value, DateTime.MinValue, mine.DateAndTime.ReliableTime);
        var own = recorded.Value?.Start;
        var (here, there) = (DiveStart.Of(mine, own), DiveStart.Of(theirs, own));
        var (weighedHere, weighedThere) = (Weigh(here, mine), Weigh(there, theirs));
        return DiveStart.Latest(weighedHere, weighedThere, own, isMineLater) == weighedHere ? here : there;

        DiveStart Weigh(DiveStart start, DiveLogDetails copy) => import?.Told == copy ? start with { Edited = DateTime.MinValue } : start;
    }

    /// <summary>
    /// The later edit wins. Of two texts with the same edit time a filled one beats an empty one, and tanks worked out by a later
    /// version beat older ones. Between installations a changed dive number then beats the log's own, and otherwise the alphabet
    /// decides: with another order each installation would keep its own text for ever.
    /// </summary>
    private static bool TakesTheirs(DetailsField field, DiveLogDetails myCopy, DiveLogDetails theirCopy, Lazy<RecordedFacts?> recorded, ImportedTexts? import)
    {
        var (mine, theirs) = (field.Of(myCopy), field.Of(theirCopy));
        if (EditTime(myCopy, mine) is var edited && EditTime(theirCopy, theirs) is var theirEdit && edited != theirEdit) return theirEdit > edited;
        // What comes in may have them from another log of the dive.
        if (import is not null && field.Name == nameof(DiveLogDetails.TankProfileData) && HaveSameEdits(mine, theirs)) return false;
        if (CompareWork(field, myCopy, theirCopy) is not 0 and var order) return order < 0;
        var (here, there) = (mine.Value ?? "", theirs.Value ?? "");
        if (here.Length == 0 || there.Length == 0) return there.Length > 0;
        if (import is not null) return import.Staying == theirCopy;
        if (field.Name == nameof(DiveLogDetails.DiveNumber) && recorded.Value?.Number is { } own && (here == own || there == own)) return here == own;
        return string.CompareOrdinal(here, there) < 0;

        // Some imports have stamped the log's own number as edited.
        DateTime EditTime(DiveLogDetails copy, XMLNode text) => import is not null
            && (import.Told == copy || (field.Name == nameof(DiveLogDetails.DiveNumber) && text.Value == recorded.Value?.Number)) ? DateTime.MinValue : text.Timestamp;
    }
}
