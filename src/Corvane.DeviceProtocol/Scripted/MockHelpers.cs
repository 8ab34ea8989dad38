namespace Corvane.DeviceProtocol;

/// <summary>Reads the scripts of the standard dive computers, which the test kit has.</summary>
public static class MockHelpers
{
    private const string BondedScript = "hessik_aobt.json";
    private const int AnyScan = 4;

    /// <summary>In the order in which a search finds them.</summary>
    public static IReadOnlyList<string> ScriptNames { get; } =
    [
        "dunnel.json", "brennic.json", "quillet.json", "quillet2.json", "ovik.json", "varrow.json",
        "varrowai.json", "ovik2.json", "hessik_dc.json", BondedScript, "unknown.json", "talvin.json",
    ];

    public static List<MockDiveComputer> GetMockComputers() => [.. ScriptNames.Select(Read)];

    public static List<MockDiveComputer> GetBondedMockComputers() => [Read(BondedScript)];

    /// <param name="scanType">One of <see cref="ConnectionKinds"/>, or that of a search.</param>
    public static bool AreCompatibleBtProtocols(int diveComputerProtocol, int scanType)
        => diveComputerProtocol != 0 && scanType != 0
            && (diveComputerProtocol == scanType || diveComputerProtocol == ConnectionKinds.DualMode || scanType is ConnectionKinds.DualMode or AnyScan);

    /// <summary>One of <see cref="ConnectionKinds"/>, or 0 for an unknown name.</summary>
    public static int StringProtocolToInt(string bluetoothProtocol) => bluetoothProtocol.ToUpperInvariant() switch
    {
        "CLASSIC" => ConnectionKinds.Classic,
        "BTLE" => ConnectionKinds.LowEnergy,
        "DUAL" => ConnectionKinds.DualMode,
        _ => 0,
    };

    private static MockDiveComputer Read(string name)
        => PatientFile.ReadText(Path.Combine(FileUtil.ShippedFolder, "TestData", "MockDiveComputerScripts", name)).Value.FromJson<MockDiveComputer>()
            ?? throw new InvalidDataException($"The script {name} is empty.");
}
