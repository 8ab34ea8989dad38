using System.Globalization;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Support;

/// <summary>
/// Decides who may use which support tools: anybody who has put the marker file into the data folder, and divers to whom the cloud
/// grants some. For the main thread.
/// </summary>
public sealed class DeveloperMenu
{
    public const string UNLOCK_FILE_NAME = ".vxppusoh";

    private UserAccount? _account;
    private bool _isGranted;
    private int _level;
    private IReadOnlyList<string> _options = [];

    public DeveloperMenu(ProfileController profileController)
    {
        FollowAccount(profileController.Session);
        profileController.SessionChanged += FollowAccount;
    }

    public static string UnlockFilePath => Path.Combine(PersistentData.Folder, UNLOCK_FILE_NAME);

    public static bool IsUnlocked => File.Exists(UnlockFilePath);

    /// <summary>Whether the buttons that open the support tools are shown.</summary>
    public bool IsVisible => _isGranted || IsUnlocked;

    public bool Admits(ConsoleCommand command)
    {
        var level = IsUnlocked ? (int)MCPLevel.SupportUser : _level;
        return _options.Contains(command.Command) || (level > 0 && (int)command.Level <= level);
    }

    /// <summary>Takes over what the cloud grants to the open account. An answer for another account is ignored.</summary>
    internal void OnUserStatusUpdate(ResponseDto<UserStatusModel> response) => EventProcessor.instance.QueueEvent(() =>
    {
        if (response.data is not { UserDevOptions: { Length: > 0 } options } status || _account is null || status.id != _account.Config.IdentityId) return;
        try
        {
            ResolveDevOptions(options);
            _isGranted = true;
        }
        catch (FormatException ex)
        {
            LogManager.Trace("DeveloperMenu.OnUserStatusUpdate: " + ex.Message, LogManager.LOGLEVEL.ERROR);
        }
    });

    /// <summary>Reads "MCPLevel:5", "[sharedb, savelogs]" and "sharedb,savelogs". A level and a list can come in two answers.</summary>
    private void ResolveDevOptions(string text)
    {
        if (text.Contains("MCPLevel", StringComparison.Ordinal))
        {
            if (text.Split(':') is not [_, var level, ..]) throw new FormatException($"\"{text}\" names no level.");
            if (int.TryParse(level, CultureInfo.InvariantCulture, out var granted)) _level = granted;
        }
        else if (text is ['[', .. var list, ']'])
        {
            SetCSVList(list);
        }
        else if (text.Contains(',', StringComparison.Ordinal))
        {
            SetCSVList(text);
        }
        else if (text is ['{', .., '}'])
        {
            throw new FormatException("Options as JSON are not understood.");
        }
    }

    private void SetCSVList(string text) => _options = text.Split(',', StringSplitOptions.TrimEntries);

    /// <summary>
    /// Forgets what was granted to another diver. The same account keeps it, since a log book is closed and opened again when it is
    /// repaired.
    /// </summary>
    private void FollowAccount(AccountSession? session)
    {
        if (session is not null && session.Account != _account) (_account, _isGranted, _level, _options) = (session.Account, false, 0, []);
    }
}
