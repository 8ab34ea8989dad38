using System.Globalization;

namespace Corvane.Foundation;

public static class DateTimeUtility
{
    /// <summary>A date as the diver writes it, in the culture of the device.</summary>
    public static DateTime? ParseDateTimeFromCommonString(string? sDate)
        => DateTime.TryParse(sDate, CultureInfo.CurrentCulture, out var date) ? date : null;

    public static DateTime Max(params DateTime[] dateTimes) => dateTimes.Max();

    /// <summary>The time in UTC. A time from outside that names no zone is in UTC already.</summary>
    public static DateTime HandleDateTimeKindForUtcFromExternalSource(DateTime dateTime)
        => dateTime.Kind == DateTimeKind.Unspecified ? DateTime.SpecifyKind(dateTime, DateTimeKind.Utc) : dateTime.ToUniversalTime();
}
