using System.Globalization;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Support;

/// <summary>
/// Who may use the support tools, and which: whoever has put the marker file into the data folder, and the diver to whom the
/// cloud grants some. Lives on the main thread.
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

    /// <summary>The way to the tools is shown.</summary>
    public bool IsVisible => _isGranted || IsUnlocked;

    public bool Admits(ConsoleCommand command)
    {
        var level = IsUnlocked ? (int)MCPLevel.SupportUser : _level;
        return _options.Contains(command.Command) || (level > 0 && (int)command.Level <= level);
    }

    /// <summary>It may be the answer for an account that is only looked at, or no longer open.</summary>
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

    /// <summary>Reads "MCPLevel:5", "[sharedb, savelogs]" and "sharedb,savelogs". A level and a list can come one after the other.</summary>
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

    /// <summary>What was granted to one diver is nothing to another. A log book that is repaired is closed and opened again.</summary>
    private void FollowAccount(AccountSession? session)
    {
        if (session is not null && session.Account != _account) (_account, _isGranted, _level, _options) = (session.Account, false, 0, []);
    }
}
