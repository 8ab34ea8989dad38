using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>Makes the filters of the search box.</summary>
public static class DiveLogFilterFactory
{
    /// <summary>An expression over the dive's members, or else plain words.</summary>
    /// <param name="filterText">What stands in the search box.</param>
    /// <param name="findElsewhere">
    /// Makes the filters that look for a text outside the dive, in its dive site for example. Its answer counts only for the texts of
    /// <see cref="GetTexts"/>.
    /// </param>
    public static Func<DiveLog, bool> CreateFilter(string filterText, Func<string, IEnumerable<Func<DiveLog, bool>?>>? findElsewhere = null)
    {
        return DiveLogFilterParser.Parse(filterText, Find) ?? Find(filterText);

        Func<DiveLog, bool> Find(string text)
        {
            Func<DiveLog, bool>[] elsewhere = [.. (findElsewhere?.Invoke(text) ?? []).OfType<Func<DiveLog, bool>>()];
            // Dates and numbers stand in the table in other digits than a Persian keyboard has.
            var plain = text.WithPlainDigits();
            return dive => HasText(dive, text) || (plain != text && HasText(dive, plain)) || Array.Exists(elsewhere, filter => filter(dive));
        }
    }

    /// <summary>What a filter looks for as text: the words of an expression, or all that stands in the search box.</summary>
    public static IReadOnlyList<string> GetTexts(string filterText)
    {
        var words = new List<string>();
        return DiveLogFilterParser.Parse(filterText, Note) is null ? [filterText] : words;

        Func<DiveLog, bool> Note(string text)
        {
            words.Add(text);
            return _ => false;
        }
    }

    /// <summary>Dives of the stored computers whose data, the diver's own name for them included, holds the text.</summary>
    public static Func<DiveLog, bool>? CreateDiveComputerFilter(IEnumerable<StoredComputerText> computers, string filterText)
    {
        var serials = computers
            .Where(computer => computer.Text.IsFoundBy(filterText))
            .Select(computer => computer.SerialNumber)
            .ToHashSet();
        return serials.Count == 0 ? null : dive => serials.Contains(DiveLogSerialNumberUtil.GetSerialNumber(dive));
    }

    /// <summary>Dives that show one of these dive sites.</summary>
    public static Func<DiveLog, bool>? CreateDiveSiteFilter(IEnumerable<string> siteIds)
    {
        var ids = siteIds.ToHashSet();
        return ids.Count == 0 ? null : dive => DivePlace.FindSite(dive) is { } site && ids.Contains(site.UniqueId);
    }

    private static bool HasText(DiveLog dive, string text)
    {
        if (Has(DiveLogSerialNumberUtil.GetSerialNumber(dive).ToString("x", CultureInfo.InvariantCulture))
            || Has(DiveLogProductUtil.FriendlyProductName(dive.FinalLog)))
        {
            return true;
        }

        if (dive.DiveLogDetails is not { } details) return false;
        return Has(details.DiveNumber?.Value)
            || Has(details.Location?.Value)
            || Has(details.Site?.Value)
            || Has(details.Buddy?.Value)
            || Has(details.Notes?.Value)
            || Has(details.EnvironmentNotes?.Value)
            || Has(details.GasNotes?.Value)
            || Has(details.GearNotes?.Value)
            || Has(details.IssueNotes?.Value)
            || Has(details.AveloNotes?.Value)
            || Has(DiveLogModeUtils.GetModeName(dive.DiveLogHeader.Mode, dive.DiveLogHeader.OCRecSubMode, DiveLogMetaDataResolver.GetLogVersion(dive)))
            || Has(UnitFormatter.FormatDateString(details.DiveDate, Settings.DateFormat))
            || Has(UnitFormatter.FormatLongDateTimeString(details.DiveDate, Settings.TimeFormat, Settings.DateFormat));

        bool Has(string? value) => value.IsFoundBy(text);
    }
}

/// <summary>What a stored dive computer is searched by.</summary>
public readonly record struct StoredComputerText(long SerialNumber, string Text);
