using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>A dive's gases and tanks, kept as JSON in the details, where the diver can correct them.</summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
public sealed class TankProfileData
{
    public List<DiveGasProfile> GasProfiles { get; set; } = [];

    /// <summary>Six tanks, of which the first four can have transmitters.</summary>
    public List<DiveLogTankData> TankData { get; set; } = [];

    /// <summary>Six tanks, of which the first holds a rebreather's diluent and the second its oxygen.</summary>
    public List<DiveLogTankData> CcrTankData { get; set; } = [];
}
