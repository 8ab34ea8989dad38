using Newtonsoft.Json;

namespace Corvane.Dives;

public static class TankProfileSerializer
{
    /// <summary>Dive computers have two letters for it.</summary>
    private const int LongestName = 10;

    /// <summary>Far more than anybody switches to. The diver is offered each of them for each tank.</summary>
    private const int MostGases = 1000;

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

    /// <summary>
    /// Fills in what is missing, and leaves out what is too much: a text from elsewhere may have "null" in the place of a tank, call it
    /// anything, and have a million of them.
    /// </summary>
    private static TankProfileData Complete(TankProfileData profile)
    {
        var complete = new TankProfileData
        {
            GasProfiles = [.. (profile.GasProfiles ?? []).Take(MostGases).OfType<DiveGasProfile>()],
            TankData = [.. (profile.TankData ?? []).Take(DiveLogTankDataAssembler.TanksToSupport).Select(tank => tank ?? new())],
            CcrTankData = [.. (profile.CcrTankData ?? []).Take(DiveLogTankDataAssembler.TanksToSupport).Select(tank => tank ?? new())],
        };
        foreach (var transmitter in complete.TankData.Concat(complete.CcrTankData).Select(tank => tank.DiveTransmitter).OfType<DiveTransmitterModel>())
            transmitter.Name = DisplayText.Beginning(transmitter.Name?.Trim('\0'), LongestName);
        return complete;
    }
}
