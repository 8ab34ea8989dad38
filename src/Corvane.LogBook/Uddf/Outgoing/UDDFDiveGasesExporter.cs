using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The gases of a dive: those that the dive computer knows, and what else was breathed.</summary>
internal sealed class UDDFDiveGasesExporter
{
    private const float PascalsPerBar = 100_000;

    private readonly UddfIds _ids;
    private readonly List<(GasMix Gas, mixType Mix)> _mixes = [];

    public UDDFDiveGasesExporter(DiveLogHeader header, UddfIds ids)
    {
        _ids = ids;
        Add("CC", header.CcGases(), header.CcMaximumPPO2);
        Add("OC", header.OcGases(), header.OcMaximumPPO2);
    }

    public IReadOnlyList<mixType> GetGasDefinitionsForSingleDive() => [.. _mixes.Select(known => known.Mix)];

    /// <summary>The id of the first mix with this gas. A gas that the dive computer does not list gets one.</summary>
    public string GetMixId(GasMix gas)
    {
        foreach (var known in _mixes)
            if (known.Gas == gas) return known.Mix.id!;
        return Add(gas.ToString(), gas, maximumPPO2: 0);
    }

    private void Add(string circuit, IReadOnlyList<GasMix> slots, double maximumPPO2)
    {
        foreach (var (index, gas) in slots.Index())
            if (gas.IsSet) Add($"{circuit}{index + 1}", gas, maximumPPO2);
    }

    private string Add(string label, GasMix gas, double maximumPPO2)
    {
        var id = _ids.Claim($"{label}:{gas}");
        _mixes.Add((gas, new()
        {
            id = id,
            name = label,
            o2 = gas.O2Percent / 100f,
            he = gas.HePercent / 100f,
            maximumpo2 = maximumPPO2 > 0 ? (float)maximumPPO2 * PascalsPerBar : null,
        }));
        return id;
    }
}
