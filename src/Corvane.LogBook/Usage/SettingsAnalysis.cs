namespace Corvane.LogBook.Usage;

/// <summary>How the diver has set the application. The cloud knows the members by their names and order; switches are 0 or 1.</summary>
internal sealed record SettingsAnalysis
{
    public int GraphGridTileLine { get; init; }
    public int GraphClamp { get; init; }

    public int DepthToggle { get; init; }
    public int DecoToggle { get; init; }
    public int TemperatureToggle { get; init; }
    public int GF99Toggle { get; init; }
    public int O2H2N2Toggle { get; init; }
    public int PressureToggle { get; init; }
    public int O2SensorToggle { get; init; }
    public int SacToggle { get; init; }
    public int AscentToggle { get; init; }
    public int GasSwitchesToggle { get; init; }
    public int CNSToggle { get; init; }
    public int EventsToggle { get; init; }
    public int CCRToggle { get; init; }
    public int GasDensityToggle { get; init; }
    public int CO2Toggle { get; init; }
    public int NDLToggle { get; init; }
    public int PressureRateToggle { get; init; }
    public int MilestonesToggle { get; init; }
    public int AveloBuoyancy { get; init; }
    public int AveloPercentAir { get; init; }
    public int AveloPumpingStatus { get; init; }
    public int AveloRMV { get; init; }

    public int AutoDivelogDownloadDefault { get; init; }
    public int NewBluetoothUiMode { get; init; }
    public int AutoSync { get; init; }
    public int DiveFeedSortSetting { get; init; }

    /// <summary>Always -1, since the text size is no longer sent.</summary>
    public float TextSize { get; init; } = -1;

    public int MobileDeviceOrientation { get; init; }
    public int ProfileCount { get; init; }

    /// <summary>Whether the diver agrees that usage is counted.</summary>
    public bool ThirdPartyCollection { get; init; }

    /// <summary>The installation's id.</summary>
    public string zDeviceId { get; init; } = "";
}
