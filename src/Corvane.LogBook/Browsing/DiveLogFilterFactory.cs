using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>Makes the filters of the search box.</summary>
public static class DiveLogFilterFactory
{
    /// <summary>An expression over the dive's members, or else plain words. None for an expression that lacks an operand.</summary>
    public static Func<DiveLog, bool>? CreateFilter(string filterText)
        => DiveLogFilterParser.Parse(filterText) is { } expression ? expression.Predicate : dive => HasText(dive, filterText);

    /// <summary>Dives of the stored computers whose data, the diver's own name for them included, holds the text.</summary>
    public static Func<DiveLog, bool>? CreateDiveComputerFilter(IEnumerable<StoredComputerText> computers, string filterText)
    {
        var serials = computers
            .Where(computer => computer.Text.Contains(filterText, StringComparison.OrdinalIgnoreCase))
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
            || Has(DiveLogModeUtils.GetModeName(dive.DiveLogHeader.Mode, dive.DiveLogHeader.OCRecSubMode, DiveLogMetaDataResolver.GetLogVersion(dive)))
            || Has(UnitFormatter.FormatDateString(details.DiveDate, Settings.DateFormat))
            || Has(UnitFormatter.FormatLongDateTimeString(details.DiveDate, Settings.TimeFormat, Settings.DateFormat));

        bool Has(string? value) => value is not null && value.Contains(text, StringComparison.OrdinalIgnoreCase);
    }
}

/// <summary>What a stored dive computer is searched by.</summary>
public readonly record struct StoredComputerText(long SerialNumber, string Text);
