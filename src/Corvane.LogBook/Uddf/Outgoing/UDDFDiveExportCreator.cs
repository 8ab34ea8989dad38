/*
 * Builds the uddf object for one dive in memory, then serialises it to the stream. The helpers
 * share one UddfIds, so that an id given to a tank or the buddy is the one that other elements
 * refer to. They also share one UDDFDiveGasesExporter, whose list of mixes can grow while
 * waypoints and tanks are made.
 */
using System.Text;
using System.Xml;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Makes the UDDF document of a dive.</summary>
internal static class UDDFDiveExportCreator
{
    private const string Version = "3.2.3";

    private static readonly UddfClass Root = UddfClass.Of(typeof(uddf));

    private static readonly XmlWriterSettings Settings = new()
    {
        Encoding = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false),
        Indent = true,
        NewLineChars = "\n",
        // A line end in a note stays as it was, also on other systems.
        NewLineHandling = NewLineHandling.Entitize,
    };

    /// <param name="samples">The whole profile with its times.</param>
    public static void Write(Stream file, DiveLog dive, IReadOnlyList<DiveLogSample> samples)
    {
        // Disposal at the end of the method flushes the writer; the stream stays open for the
        // caller, as CloseOutput is off by default.
        using var writer = XmlWriter.Create(file, Settings);
        Root.Write(writer, nameof(uddf), CreateUDDFFromSingleDive(dive, samples));
    }

    public static uddf CreateUDDFFromSingleDive(DiveLog dive, IReadOnlyList<DiveLogSample> samples)
    {
        var header = dive.DiveLogHeader;
        var site = new UDDFDiveSiteExporter(dive);
        var ids = new UddfIds(dive, site.GetDiveSiteID());
        var gases = new UDDFDiveGasesExporter(header, ids);
        var profile = new UDDFDiveSamplesExporter(dive, samples, gases, ids);
        var buddy = dive.DiveLogDetails.Buddy.Value is { Length: > 0 } name ? ids.Claim(name) : null;
        // Nulls and empty ids are dropped on the next line, so that no link has an empty target.
        string?[] links = [ids.Profile, buddy, site.IsKnown ? ids.Site : null, ids.DecoModel];
        // Made before the initializer below, since tank data can still add a mix through GetMixId.
        // Built in place at profiledata, it would come after gasdefinitions has copied the list,
        // and a tank could refer to an undefined gas.
        var exported = UDDFProfileDataExporter.CreateDive(dive, profile.WayPoints, gases, ids, links.OfType<string>().Where(link => link.Length > 0));
        return new()
        {
            version = Version,
            generator = UDDFExportFileHeader.GetUDDFGeneratorInfo(ids),
            diver = UDDFDiverDetailsExporter.ExportDiverDetailsFromSingleDive(dive, ids, buddy, profile.Tanks),
            divesite = new() { site = site.IsKnown ? [site.CreateSiteType(ids.Site)] : [] },
            gasdefinitions = gases.GetGasDefinitionsForSingleDive(),
            decomodel = UDDFDecoModelExport.GetDecoModelForSingleDive(header, ids),
            profiledata = [new() { id = ids.Group, dive = [exported] }],
            tablegeneration = UDDFDecoModelExport.GetTableGeneration(header, ids),
        };
    }
}
