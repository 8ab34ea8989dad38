/*
 * Chooses the gases that belong to a dive and writes their oxygen and helium percentages into the
 * header's open-circuit and closed-circuit tables. GetGasesOfDive makes the choice,
 * PopulateGassesFromGasMixes picks a table for each gas, and the two Populate methods write to the
 * numbered slot.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Puts the gases of a document into the gas tables of a dive's header.</summary>
internal static class UDDFGasMixImport
{
    private static readonly string[] OCGasTitles = ["OC1", "OC2", "OC3", "OC4", "OC5"];
    private static readonly string[] CCGasTitles = ["CC1", "CC2", "CC3", "CC4", "CC5"];

    public static void PopulateGassesFromGasMixes(DiveLogHeader header, ReferencedUDDFDiveData dive)
    {
        // Each table has its own counter, so slots fill without gaps in the order of the gases.
        // The digit in a title doesn't count: a lone "OC3" lands in slot 0.
        var (oc, cc) = (0, 0);
        foreach (var mix in GetGasesOfDive(dive))
        {
            // The title goes before the dive's mode, so a closed-circuit dive can have
            // open-circuit gases too. A gas without such a title is left out when the mode is
            // neither open, closed nor semi-closed circuit.
            if (OCGasTitles.Contains(mix.name)) PopulateOcGas(header, oc++, mix);
            else if (CCGasTitles.Contains(mix.name)) PopulateCcGas(header, cc++, mix);
            else if (dive.DiveMode is divemodeType.closedcircuit or divemodeType.semiclosedcircuit) PopulateCcGas(header, cc++, mix);
            else if (dive.DiveMode is divemodeType.opencircuit) PopulateOcGas(header, oc++, mix);
        }
    }

    /// <summary>
    /// A file has one list of gases for all its dives. A dive has those that it refers to, and those that were set on the dive
    /// computer, breathed or not.
    /// </summary>
    private static mixType[] GetGasesOfDive(ReferencedUDDFDiveData dive)
    {
        var named = dive.Dive.tankdata.SelectMany(tank => tank.link).Concat(dive.WayPoints.Select(point => point.switchmix)).Select(link => link?.@ref).ToHashSet();
        mixType[] mixes = [.. dive.GasMixes.Values.Where(mix => named.Contains(mix.id) || OCGasTitles.Contains(mix.name) || CCGasTitles.Contains(mix.name))];
        // When no gas is referred to or titled, the dive gets the document's whole list rather
        // than none.
        return mixes.Length > 0 ? mixes : [.. dive.GasMixes.Values];
    }

    /// <summary>
    /// The header has five slots; a sixth gas, index 5, matches no case and is dropped silently.
    /// </summary>
    private static void PopulateOcGas(DiveLogHeader header, int index, mixType mix)
    {
        var (o2, he) = mix.ToGasMix();
        switch (index)
        {
            case 0: (header.OcGas0O2Percent, header.OcGas0HePercent) = (o2, he); break;
            case 1: (header.OcGas1O2Percent, header.OcGas1HePercent) = (o2, he); break;
            case 2: (header.OcGas2O2Percent, header.OcGas2HePercent) = (o2, he); break;
            case 3: (header.OcGas3O2Percent, header.OcGas3HePercent) = (o2, he); break;
            case 4: (header.OcGas4O2Percent, header.OcGas4HePercent) = (o2, he); break;
        }
    }

    private static void PopulateCcGas(DiveLogHeader header, int index, mixType mix)
    {
        var (o2, he) = mix.ToGasMix();
        switch (index)
        {
            case 0: (header.CcGas0O2Percent, header.CcGas0HePercent) = (o2, he); break;
            case 1: (header.CcGas1O2Percent, header.CcGas1HePercent) = (o2, he); break;
            case 2: (header.CcGas2O2Percent, header.CcGas2HePercent) = (o2, he); break;
            case 3: (header.CcGas3O2Percent, header.CcGas3HePercent) = (o2, he); break;
            case 4: (header.CcGas4O2Percent, header.CcGas4HePercent) = (o2, he); break;
        }
    }
}
