namespace Corvane.Foundation;

/// <summary>The screens and parts of the log book whose time in view is counted, by their names in the usage statistics.</summary>
public enum TrackableWindows
{
    NotSpecified = 0,
    ConnectPanel = 1,
    CreateAccount = 2,
    DiveList = 3,
    DiveStats = 4,
    EnvironmentPanel = 5,
    Error = 6,
    GasPanel = 7,
    GearPanel = 8,
    GraphPanel = 9,
    KnownAccounts = 10,
    LocationPanel = 11,
    ManageAccounts = 12,
    More = 13,
    ProblemsPanel = 14,
    Profile = 15,
    SignIn = 16,
    Settings = 17,
    Stats = 18,
    SummaryPanel = 19,
    ComputerPanel = 20,
    DiveDetailsTop = 21,
    AveloPanel = 22,
    LocationDiveLogFullScreen = 23,
}
