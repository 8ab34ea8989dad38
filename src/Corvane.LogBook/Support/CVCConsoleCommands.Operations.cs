using System.Globalization;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.Support;

/// <content>The methods that the commands run.</content>
public sealed partial class CVCConsoleCommands
{
    private UserAccount Account => _profileController.Session?.Account ?? throw new UnavailableException("No account is open.");

    private DiveComputerModule DiveComputers => _diveComputers() ?? throw new UnavailableException("The log book is still being read.");

    private DiveComputerLogs Logs => DiveComputers.Logs ?? throw new UnavailableException("There is no connector program.");

    private LambdAuthLogin Cloud => _cloud ?? throw new UnavailableException("There is no cloud.");

    private static Func<string, Task> Do(Action method) => _ =>
    {
        method();
        return Task.CompletedTask;
    };

    private static Func<string, Task> Do(Action<string> method) => text =>
    {
        method(text);
        return Task.CompletedTask;
    };

    private static Func<string, Task> Do(Action<int> method) => Do((string text) => method(int.Parse(text, CultureInfo.InvariantCulture)));

    private static ConsoleParameter Number(string name, int? standard = null) => new(name, IsNumber: true, standard?.ToString(CultureInfo.InvariantCulture) ?? "");

    private static void Say(string text) => LogManager.Trace(text, LogManager.LOGLEVEL.GENERAL);

    /// <summary>Writes a file that support asks for, and shows it in its folder.</summary>
    private static void Share(string name, string content) => MachinePorts.FileChoosers.Reveal(Write(name, content));

    private static string Write(string name, string content)
    {
        var path = Path.Combine(PersistentData.Folder, name);
        WholeFile.WriteText(path, content);
        return path;
    }

    public static void ShareFullLog() => Share("FullLog.txt", ConsoleHost.GetText());

    private static void ShareLogsNum(int number)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(number);
        Share("AppLogs.txt", ConsoleHost.GetText(number));
    }

    /// <summary>No mail program takes an address with a whole log in it, so the diver attaches the file.</summary>
    private static void EmailDump()
    {
        ShareFullLog();
        _ = EmailUtil.SendEmail(Deployment.Get("SupportLogEmail", UrlSource.SupportEmail), "Support", LocalizeHelper.Get("support/attach_full_log"));
    }

    private static void Version()
    {
        var build = BuildSettingsSO.Current;
        Say("Version: " + build.Version);
        Say("BuildNum: " + build.BuildNumber);
        Say("CommitNum: " + build.CommitNumber);
    }

    private static void ClearLanguageSettings()
    {
        Settings.DisplayLanguage = LocalizeHelper.GetSupportedDeviceLanguageWithFallback;
        Preferences.Delete(LocalizeHelper.LANGUAGE_KEY);
    }

    private static void WipeAllPlayerPrefs()
    {
        Preferences.DeleteAll();
        Settings.ForceSettingsChanged();
    }

    private void OpenSceneObject(string name)
    {
        if (!_window.ShowControl(name)) Say("Could not find " + name);
    }

    private void ShareBtLog() => Share("SessionLog.txt", _sessionLogger.GetStringLog());

    private void SaveLogs()
    {
        Write("FullLog.txt", ConsoleHost.GetText());
        Write("SessionLog.txt", _sessionLogger.GetStringLog());
        Say("Saved the logs to this directory: " + PersistentData.Folder);
    }

    /// <summary>Shares a copy, since the log book itself is in use.</summary>
    private async Task ShareDB()
    {
        var database = Account.Config.DatabaseFilePath;
        var copy = Path.Combine(PersistentData.Folder, ProfileDirectory.DATABASE_FILE_NAME);
        await Task.Run(() => DatabaseFile.Copy(database, copy));
        MachinePorts.FileChoosers.Reveal(copy);
    }

    private void TriggerPCConnectorResponse(int errorCode)
    {
        if (_olderConnector()?.StandardHandler(errorCode, $"Triggered a fake {errorCode} error") != true)
            throw new UnavailableException("No program looks for older dive computers now.");
    }

    private async Task LockAi()
    {
        if (DiveComputers.Connections.ConnectedDevices is not [.., { Agent: { } agent }] || !DiveComputerCustomize.IsSendEnableAIAvailable(agent))
            throw new UnavailableException("No dive computer is connected that can do this.");
        if (await DiveComputerCustomize.DisableAi(agent) is not { } response) return;
        if (ResponseHandler.GetErrorPopup(response) is { } popup) await popup();
        else Say("Air integration is off.");
    }

    private void EnableBTLogging(int level)
    {
        Logs.DisableLoggers();
        if (level < 0) return;
        Logs.EnableLoggers();
        Logs.SetLogLevel(level);
    }

    private void SaveBTLogsToFile()
    {
        var path = Path.Combine(Account.Config.DataPath, "btlogs.txt");
        Logs.SaveToFile(path);
        Say("The connector's log goes to " + path);
    }

    private void ExpireUserCredentials()
    {
        Account.Config.LastSignInTimeStamp = 0;
        if (Account.TemporaryCredentials is { } credentials) Account.TemporaryCredentials = credentials with { Expiration = DateTime.MinValue };
    }

    private void ClearCredenentials()
    {
        Account.Config.LastSignInTimeStamp = 0;
        Account.TemporaryCredentials = null;
    }

    private void ClearUserAuthCredentials()
    {
        ExpireUserCredentials();
        Account.Config.AuthWebToken = "";
    }

    private void SimulateSyncError()
    {
        _ = Account;
        (_sync ?? throw new UnavailableException("There is no cloud.")).SimulateError(_profileController.Session!);
    }

    private void SetLambdaDev(int value)
    {
        Cloud.UseLambdaDevFunctions = value == 1;
        Say($"LambdaDevFunctions: {Cloud.UseLambdaDevFunctions}");
    }

    private void SetCognitoDev(int value)
    {
        Cloud.UseCognitoPoolDev = value == 1;
        Say($"CognitoPoolDev: {Cloud.UseCognitoPoolDev}");
    }

    private void AllowAccountRecreate()
    {
        Cloud.AllowRecreateAccount = true;
        Say($"Account can be recreated: {Cloud.AllowRecreateAccount}");
    }
}
