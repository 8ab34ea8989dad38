using System.Globalization;

namespace Corvane.Foundation;

/// <summary>The culture of this machine, as this program writes numbers and dates.</summary>
public static class ScreenCulture
{
    /// <summary>To be called before anything is written or read in the culture of the machine.</summary>
    public static void Install() => CultureInfo.DefaultThreadCurrentCulture = Of(CultureInfo.CurrentCulture);

    /// <summary>
    /// The culture with the calendar of the dive computers, which every culture has as a second one, and with a minus that all programs
    /// read: Swedish has "−" for it, and Arabic puts a mark before it.
    /// </summary>
    public static CultureInfo Of(CultureInfo culture)
    {
        culture = (CultureInfo)culture.Clone();
        culture.DateTimeFormat.Calendar = new GregorianCalendar();
        culture.NumberFormat.NegativeSign = "-";
        return culture;
    }
}
