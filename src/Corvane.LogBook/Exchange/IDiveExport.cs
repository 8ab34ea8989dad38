using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Exchange;

/// <summary>Writes dives in one file format. One instance serves every export, on any thread.</summary>
internal interface IDiveExport
{
    /// <summary>What a file may end with, without the dot; the first is proposed.</summary>
    IReadOnlyList<string> Extensions { get; }

    /// <summary>
    /// Writes one dive. What fails here is this dive's problem alone: the diver reads it, and the others go on. Nobody sees
    /// the file before it is whole.
    /// </summary>
    void ExportDive(ExportedDive dive, Stream file);

    /// <summary>For a format that has all dives in one file: its name in a folder, and the text before the first dive.</summary>
    (string FileName, string Heading)? StartTable(int diveCount) => null;

    /// <summary>
    /// Comes before the diver is asked where the files shall go. A format that has more to ask does it here, and leaves
    /// <paramref name="next"/> alone when it writes its files itself.
    /// </summary>
    Task PreFileBrowserDialogue(AccountSession session, IReadOnlyList<DiveLog> dives, Func<Task> next) => next();
}
