using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// The time for which an older dive computer is connected. What it gives belongs to the account that was open when that time
/// began.
/// </summary>
internal sealed class OlderConnection : IDisposable
{
    private readonly CancellationTokenSource _end = new();

    public OlderConnection(AccountSession session) => (Session, End) = (session, _end.Token);

    /// <summary>Another one of the same account, when that is opened anew.</summary>
    public AccountSession Session { get; set; }

    public string Folder => Session.Account.Config.DataPath;

    public string DiagnosticsFolder => Path.Combine(Folder, DiagnosticDiveComputerDownloadHandler.FolderName);

    /// <summary>Cancelled with the connection.</summary>
    public CancellationToken End { get; }

    /// <summary>The diver or the program has ended the connection, not the dive computer.</summary>
    public bool IsLeft { get; set; }

    /// <summary>The dive computer's list of its dives, when it has been read.</summary>
    public IReadOnlyList<ManifestRecord> Dives { get; set; } = [];

    public void Dispose()
    {
        _end.Cancel();
        _end.Dispose();
    }
}
