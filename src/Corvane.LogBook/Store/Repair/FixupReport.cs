using System.Globalization;

namespace Corvane.LogBook.Store;

/// <summary>What a repair of a database file found, did and left. Its text is for the support.</summary>
/// <param name="Messages">One for each attempt.</param>
internal sealed record FixupReport(string FirstIntegrityCheck, string FinalIntegrityCheck, IReadOnlyList<string> Messages)
{
    public bool IsDBOk => FinalIntegrityCheck == SQLLiteUtil.Sound;

    public override string ToString() => string.Join(
        Environment.NewLine,
        [
            "Fixup Report " + MachinePorts.Clock.GetLocalNow().ToString("G", CultureInfo.InvariantCulture), "============",
            .. Section("First Integrity Check", FirstIntegrityCheck), .. Section("Final Integrity Check", FinalIntegrityCheck),
            .. Section("Messages", string.Join(Environment.NewLine, Messages)), .. Section("DuplicateSyncV3MetadataDiveDetail", ""),
            "",
        ]);

    private static string[] Section(string heading, string content) => ["", heading, new('-', heading.Length), content];
}
