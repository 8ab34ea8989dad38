/*
 * Keeps a mark for each device id in a dictionary and writes each new mark through to Preferences,
 * where one key holds the list of ids and a further key for each id holds its mark. The
 * constructor reads both back, so a lookup needs just the dictionary.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Which devices the diver allows and which not, remembered under a name.</summary>
public sealed class LinkedDevicesWhitelist
{
    public const int NOT_PRESENT = 0;
    public const int BLACKLISTED = 1;
    public const int WHITELISTED = 2;

    private const char Separator = ',';

    private readonly string _prefix;
    private readonly Dictionary<string, int> _knownDevices;

    public LinkedDevicesWhitelist(string listNamespace = "")
    {
        _prefix = "device_whitelist_" + listNamespace;
        // Without Distinct, an id stored twice would make ToDictionary throw.
        _knownDevices = PreferencesUtility.GetList(_prefix, Separator).Distinct().ToDictionary(id => id, id => Preferences.GetInt(_prefix + id));
    }

    public int CheckList(string deviceID) => _knownDevices.GetValueOrDefault(deviceID, NOT_PRESENT);

    public void Whitelist(string deviceID) => Mark(deviceID, WHITELISTED);

    public void Blacklist(string deviceID) => Mark(deviceID, BLACKLISTED);

    public void ClearLists()
    {
        // The dictionary tells which keys to delete, so it is cleared last.
        foreach (var id in _knownDevices.Keys) Preferences.Delete(_prefix + id);
        Preferences.Delete(_prefix);
        _knownDevices.Clear();
    }

    private void Mark(string deviceID, int mark)
    {
        _knownDevices[deviceID] = mark;
        Preferences.SetInt(_prefix + deviceID, mark);
        PreferencesUtility.SetList(_prefix, _knownDevices.Keys, Separator);
    }
}
