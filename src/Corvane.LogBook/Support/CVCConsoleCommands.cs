using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.LogBook.Support;

/// <summary>
/// The commands of the support tools. If something is missing that a command needs, such as an open account or a cloud, it does
/// nothing but say so in the log.
/// </summary>
public sealed partial class CVCConsoleCommands
{
    private readonly ProfileController _profileController;
    private readonly SyncController? _sync;
    private readonly LambdAuthLogin? _cloud;
    private readonly SessionLogger _sessionLogger;
    private readonly Func<DiveComputerModule?> _diveComputers;
    private readonly Func<PCConnector?> _olderConnector;
    private readonly ISupportWindow _window;

    /// <param name="sync">None where there is no cloud.</param>
    /// <param name="cloud">None where there is no cloud.</param>
    /// <param name="diveComputers">None until the log book is on screen.</param>
    /// <param name="olderConnector">None until the log book is on screen.</param>
    internal CVCConsoleCommands(
        ProfileController profileController,
        SyncController? sync,
        LambdAuthLogin? cloud,
        SessionLogger sessionLogger,
        Func<DiveComputerModule?> diveComputers,
        Func<PCConnector?> olderConnector,
        ISupportWindow window)
    {
        (_profileController, _sync, _cloud) = (profileController, sync, cloud);
        (_sessionLogger, _diveComputers, _olderConnector, _window) = (sessionLogger, diveComputers, olderConnector, window);
        All =
        [
            new("ogo", "Find a part of the window by its name and show it", Do(OpenSceneObject)) { Parameter = new("objName", IsNumber: false) },
            new("frameb", "Show the Frame Behaviour UI", Do(window.ShowFrameBehaviour)),
            new("emaildump", "Get the current log and send it via email", Do(EmailDump)),
            new("ver", "Display the version settings", Do(Version)),
            new("sharefulllog", "Share the full debug log", Do(ShareFullLog)),
            new("sharelogsn", "Share the last n functions in the debug log", Do(ShareLogsNum)) { Parameter = Number("numFunctions", 10) },
            new("sharelogs", "Share the last n functions in the debug log, default 10", Do(() => ShareLogsNum(10))),
            new("sharebtlog", "Share the bluetooth session log", Do(ShareBtLog)),
            new("savelogs", "Save the debug logs", Do(SaveLogs)),
            new("sharedb", "Share the DB file", _ => ShareDB()),
            new("PCCResponse", "Trigger a PCConnector Response in standardHandler", Do(TriggerPCConnectorResponse)) { Parameter = Number("errorCode") },
            new("lockai", "Lock Ai if DC Connected and feature available", _ => LockAi()),
            new("autotestdive", "Allow auto test dive download", Do(() => DiveManifestDownloadUtil.AllowAutoTestDiveDownloads = true)),
            new("clearlanguage", "Clears the cure current language setting", Do(ClearLanguageSettings)),
            new("wipesettings", "Clear all stored settings", Do(WipeAllPlayerPrefs)),
            new("startlangcycle", "Cycle language at 3 seconds", Do(() => LanguageCycle.Start(3))),
            new("startlangcyclet", "Cycle language with seconds", Do(LanguageCycle.Start)) { Parameter = Number("seconds", 3) },
            new("stoplangcycle", "Stops Cycle langauge", Do(LanguageCycle.Stop)),
            new("showspy", "Show Localization Spy", Do(window.ShowLocalizationSpy)),
            new("showscreenshotter", "Show the screen shotter tool", Do(window.ShowScreenShotter)),
            new("deletefwcache", "Delete the firmware cache folder", Do(CoreFirmwareHelper.DeleteFirmwareFolder)),
            new("expireuser", "Force expire the current user credentials", Do(ExpireUserCredentials)),
            new("clearsynctime", "Resets the last sync time for the account", Do(() => Account.ForgetLastSync())),
            new("clearsessioncredentials", "Force expire the current user credentials", Do(ClearCredenentials)),
            new("clearauthcredentials", "Force expire the current user credentials", Do(ClearUserAuthCredentials)),
            new("btlogs", "Set BT Log Level( currently 0 off, 1 on), default 0", Do(EnableBTLogging)) { Parameter = Number("level", -1) },
            new("btscanlogs", "Show all detected devices activity", Do(() => Say($"Scan logs: {Logs.EnableScanLogging()}"))),
            new("btsave", "Save the bt logs to file", Do(SaveBTLogsToFile)),
            new("orrerylog", "Set the orrery log level. 0 Critical, 1 Error(default), 2 Warn, 3 Info, 4 Debug, 5 Spam", Do(SyncFramework.Orrery.OrreryLog.SetLogLevel))
            { Parameter = Number("level", 1) },
            new(
                "resetdb",
                "Delete and create a new local DB. May not clear out the session Dive Computer. Reset device or re-login account.",
                _ => UserAccountFunctions.CleanDatabase(profileController, Account)),
            new("wipeonlinedata", "Wipe Online account data", _ => UserAccountFunctions.WipeOnlineData(Account)) { Level = MCPLevel.SuperAdmin },
            new("unlockdev", "Unlock Dev Features even in Release Mode", Do(() => File.WriteAllText(DeveloperMenu.UnlockFilePath, ""))),
            new("lockdev", "Remove the Unlock of Dev Features", Do(() => PatientFile.Delete(DeveloperMenu.UnlockFilePath))),
            new("usersupportoptions", "Set Support Options for User", Do(() => { })) { Level = MCPLevel.SuperAdmin },
            new("wipeuserfiles", "Wipe local profile files for 2.10.0 patcher testing. Terminate app and restart to see changes.", _ => UserAccountFunctions.DeleteLocalProfileFiles()),
            new("simsyncerror", "Simulate a sync error", Do(SimulateSyncError)),
            new("lambdadev", "Set the lambda dev functions, 0 off, 1 on", Do(SetLambdaDev)) { Parameter = Number("value", 0) },
            new("cognitodev", "Set the cognito dev pool, 0 off, 1 on", Do(SetCognitoDev)) { Parameter = Number("value", 0) },
            new("account_allow_recreate", "Allow the account to be recreated when using Create acccount. Requires restarting app to clear.", Do(AllowAccountRecreate)),
        ];
    }

    /// <summary>In the order in which they are listed.</summary>
    public IReadOnlyList<ConsoleCommand> All { get; }
}
