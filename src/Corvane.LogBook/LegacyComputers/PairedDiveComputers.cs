using Corvane.DeviceProtocol;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>The older dive computers that have been connected once, for all accounts of this installation.</summary>
/// <remarks>For the main thread. Each is a preference by its serial number; one more has these numbers.</remarks>
public sealed class PairedDiveComputers
{
    private const string DEFAULT_PREFIX = "DIVE_COMPUTER_LIST";

    public event Action? OnListChanged;

    private static string[] SerialNumbers
    {
        get => Preferences.GetText(DEFAULT_PREFIX).Split(',', StringSplitOptions.RemoveEmptyEntries);
        set => Preferences.SetText(DEFAULT_PREFIX, string.Join(',', value));
    }

    /// <summary>A name that the diver gave stays when the dive computer comes again without one.</summary>
    public void AddOrUpdate(DiveComputer dc)
    {
        // Any other text could be the key of something else.
        if (dc.SerialNumber.Length == 0 || !dc.SerialNumber.All(char.IsAsciiHexDigit)) return;
        // It ends the name in the stored line.
        dc.FriendlyName = dc.FriendlyName.Replace("|", "", StringComparison.Ordinal);
        if (dc.FriendlyName.Length == 0 && Find(dc.SerialNumber) is { } known) dc.FriendlyName = known.FriendlyName;
        Preferences.SetText(dc.SerialNumber, dc.ToString());
        if (!SerialNumbers.Contains(dc.SerialNumber)) SerialNumbers = [.. SerialNumbers, dc.SerialNumber];
        OnListChanged.Raise();
    }

    public void Remove(DiveComputer dc)
    {
        if (!SerialNumbers.Contains(dc.SerialNumber)) return;
        Preferences.Delete(dc.SerialNumber);
        SerialNumbers = [.. SerialNumbers.Where(number => number != dc.SerialNumber)];
        OnListChanged.Raise();
    }

    /// <summary>In the order in which they came.</summary>
    public IReadOnlyList<DiveComputer> List() => [.. SerialNumbers.Select(Find).OfType<DiveComputer>()];

    private static DiveComputer? Find(string serialNumber) => Preferences.GetText(serialNumber) is { Length: > 0 } line ? new DiveComputer(line) : null;
}
