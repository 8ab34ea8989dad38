using Newtonsoft.Json;

namespace Corvane.Dives;

public static class TankProfileSerializer
{
    /// <summary>Null, with a line in the log, when it cannot be written.</summary>
    public static string? ConvertTankProfileToString(TankProfileData tankProfileData)
    {
        try
        {
            return tankProfileData.ToJson();
        }
        catch (JsonException ex)
        {
            LogManager.Trace("Serialization of TankProfileData to string failed: " + ex.Message, LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    /// <summary>Null for an empty text and, with a line in the log, for one that cannot be read.</summary>
    public static TankProfileData? ConvertStringToTankProfileData(string? text)
    {
        if (string.IsNullOrEmpty(text)) return null;
        try
        {
            return text.FromJson<TankProfileData>() is { } profile ? Complete(profile) : null;
        }
        catch (JsonException ex)
        {
            LogManager.Trace("Deserialization of TankProfileData from string failed: " + ex.Message, LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    /// <summary>Fills in what is missing: a text from elsewhere may have "null" in the place of a tank.</summary>
    private static TankProfileData Complete(TankProfileData profile) => new()
    {
        GasProfiles = [.. (profile.GasProfiles ?? []).OfType<DiveGasProfile>()],
        TankData = [.. (profile.TankData ?? []).Select(tank => tank ?? new())],
        CcrTankData = [.. (profile.CcrTankData ?? []).Select(tank => tank ?? new())],
    };
}
