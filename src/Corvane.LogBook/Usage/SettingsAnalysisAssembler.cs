/*
 * Builds one SettingsAnalysis from the static Settings and GraphPreferences, the number of account
 * files and the given account. Booleans go through Number to become 0 or 1, and graph series go
 * through Shown, which looks up their toggle first. Nothing is kept between calls, so each result
 * shows the settings as they stand at that moment.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Graph;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Usage;

/// <summary>Collects the diver's settings for the summary.</summary>
internal static class SettingsAnalysisAssembler
{
    /// <summary>
    /// Without an account the device's own settings are still filled in. AutoSync then becomes 0,
    /// because null == true is false, and ThirdPartyCollection is false without any consent being
    /// read. TextSize is not set here and keeps its -1.
    /// </summary>
    public static SettingsAnalysis AssembleAnalysis(UserAccount? userAccount) => new()
    {
        GraphGridTileLine = Number(GraphPreferences.GetGraphGridPreference()),
        GraphClamp = Number(GraphPreferences.GetGraphClampPreference()),
        DepthToggle = Shown(Depth),
        DecoToggle = Shown(Deco),
        TemperatureToggle = Shown(Temperature),
        GF99Toggle = Shown(GF99),
        O2H2N2Toggle = Shown(O2H2N2),
        PressureToggle = Shown(Pressure),
        O2SensorToggle = Shown(O2Sensor),
        SacToggle = Shown(Sac),
        AscentToggle = Shown(Ascent),
        GasSwitchesToggle = Shown(GasSwitches),
        CNSToggle = Shown(Cns),
        EventsToggle = Shown(Events),
        CCRToggle = Shown(CCR),
        GasDensityToggle = Shown(GasDensity),
        CO2Toggle = Shown(CO2),
        NDLToggle = Shown(NDL),
        PressureRateToggle = Shown(PressureRate),
        MilestonesToggle = Shown(Milestones),
        AveloBuoyancy = Shown(AveloBuoyancy),
        AveloPercentAir = Shown(AveloPercentAir),
        AveloPumpingStatus = Shown(AveloPumpingStatus),
        AveloRMV = Shown(AveloRMV),
        AutoDivelogDownloadDefault = Settings.DiveComputerAutoDownloadDefault,
        NewBluetoothUiMode = Settings.BluetoothUiMode,
        AutoSync = Number(userAccount?.Config.AutoSync == true),
        DiveFeedSortSetting = (int)Settings.sortSetting,
        MobileDeviceOrientation = Settings.MobileDeviceOrientation,
        ProfileCount = UserAccountsPersistence.GetNumberOfUserAccountFiles(leaveOutCorruptAccounts: true),
        ThirdPartyCollection = userAccount is not null && new AccountConsents(userAccount.Config).AllowsAnalytics,
        zDeviceId = Settings.DeviceUniqueIdentifier,
    };

    private static int Shown(GraphSeriesType series) => Number(GraphPreferences.GetGraphTogglePreference(series));

    /// <summary>
    /// The record holds switches as integers, so true gives 1 and false gives 0.
    /// </summary>
    private static int Number(bool isOn) => isOn ? 1 : 0;
}
