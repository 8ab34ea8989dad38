using System.Globalization;
using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Corvane.TestKit;

/// <summary>
/// Reads a UDDF document of one dive as earlier versions of this application do. They refuse the whole dive when a single
/// value is not as they want it, and they get every dive through sync.
/// </summary>
public static class OlderInstallation
{
    private static readonly XNamespace Uddf = "http://www.streit.cc/uddf/3.2/";

    private static readonly string[] Numbers =
    [
        "airtemperature", "averagedepth", "averagevisibility", "calculatedpo2", "cns", "density", "depth", "desaturationtime", "diveduration", "divetime",
        "gradientfactorhigh", "gradientfactorlow", "greatestdepth", "he", "heading", "heartrate", "leadquantity", "lowesttemperature", "maximumpo2",
        "maximumvisibility", "minimumvisibility", "n2", "nodecotime", "o2", "otu", "surfacepressure", "tankpressurebegin", "tankpressureend", "tankvolume",
        "temperature", "timezone",
    ];

    /// <summary>Elements that hold a number beside their attributes.</summary>
    private static readonly string[] NumbersWithAttributes = ["batterychargecondition", "gradientfactor", "tankpressure"];

    private static readonly string[] Texts =
    [
        "city", "country", "decomodel", "divenumber", "email", "fax", "firstname", "homepage", "internaldivenumber", "language", "lastname", "latitude", "location",
        "longitude", "model", "name", "para", "passedtime", "phone", "postcode", "province", "serialnumber", "street", "visibility",
    ];

    private static readonly Dictionary<string, string[]> Words = new()
    {
        ["type"] = ["converter", "divecomputer", "logbook"],
        ["apparatus"] = ["open-scuba", "rebreather", "surface-supplied", "chamber", "experimental"],
        ["platform"] = ["beach-shore", "pier", "small-boat", "charter-boat", "live-aboard", "barge", "landside", "hyperbaric-facility", "other"],
        ["problems"] = ["none", "equalisation", "vertigo", "out-of-air", "buoyancy", "shared-air", "rapid-ascent", "sea-sickness", "other"],
        ["thermalcomfort"] = ["not-indicated", "comfortable", "cold", "very-cold", "hot"],
        ["workload"] = ["not-specified", "resting", "light", "moderate", "severe", "exhausting"],
        ["equipmentmalfunction"] =
        [
            "none", "face-mask", "fins", "weight-belt", "buoyancy-control-device", "thermal-protection", "dive-computer", "depth-gauge", "pressure-gauge",
            "breathing-apparatus", "deco-reel", "other",
        ],
        ["environment"] = ["unknown ", "ocean-sea", "lake-quarry", "river-spring", "cave-cavern", "pool", "hyperbaric-chamber", "under-ice", "other"],
        ["suittype"] = ["dive-skin", "wet-suit", "dry-suit", "hot-water-suit", "other"],
    };

    /// <summary>Fails with what is wrong.</summary>
    public static XElement Read(byte[] document)
    {
        // They take it for a text, and look for its namespace only at the beginning of the root.
        var root = XElement.Parse(Encoding.UTF8.GetString(document).TrimStart('\uFEFF'));
        Check(root.Name == Uddf + "uddf", "another root", root);
        Check(Version.Parse(root.Attribute("version")!.Value).Major >= 3, "an older version", root);
        foreach (var element in root.DescendantsAndSelf().Where(element => element.Name.Namespace == Uddf)) CheckValue(element);

        var dive = root.Element(Uddf + "profiledata")!.Element(Uddf + "repetitiongroup")!.Element(Uddf + "dive")!;
        Check(dive.Element(Uddf + "informationafterdive") is not null, "no information after the dive", dive);
        var before = dive.Element(Uddf + "informationbeforedive")!;
        _ = XmlConvert.ToDateTime(before.Element(Uddf + "datetime")!.Value, XmlDateTimeSerializationMode.RoundtripKind);
        Check(root.Elements(Uddf + "decomodel").Any(), "no deco models", root);
        foreach (var link in root.Descendants().Where(link => link.Name == Uddf + "link" || link.Name == Uddf + "switchmix"))
            Check(link.Attribute("ref") is not null, "a link to nothing", link);
        foreach (var mix in root.Descendants(Uddf + "mix")) Check(mix.Attribute("id") is not null, "a gas without id", mix);
        foreach (var rebreather in root.Descendants(Uddf + "rebreather")) Check(rebreather.Elements(Uddf + "o2sensor").Count() >= 3, "too few sensors", rebreather);
        foreach (var buddy in root.Descendants(Uddf + "buddy")) Check(buddy.Element(Uddf + "personal") is not null, "a buddy without a name", buddy);
        foreach (var place in root.Descendants(Uddf + "geography").Where(place => place.Element(Uddf + "address") is not null))
            Check(IsWithin(place, "latitude", 90) && IsWithin(place, "longitude", 180), "a place beyond the earth", place);
        return root;
    }

    private static void CheckValue(XElement element)
    {
        var name = element.Name.LocalName;
        var isText = Texts.Contains(name) && !element.Elements().Any(child => child.Name == Uddf + "buehlmann" || child.Name == Uddf + "vpm");
        if (isText) Check(!element.HasElements, "elements in a text", element);
        if (Numbers.Contains(name)) Check(IsNumber(element.Value), "no number", element);
        if (NumbersWithAttributes.Contains(name)) Check(element.Value.Length == 0 || IsNumber(element.Value), "no number", element);
        if (Words.TryGetValue(name, out var words)) Check(words.Contains(element.Value), "an unknown word", element);
        if (name == "datetime") _ = XmlConvert.ToDateTime(element.Value, XmlDateTimeSerializationMode.RoundtripKind);
        if (name == "decostop")
        {
            Check((string?)element.Attribute("kind") is null or "safety" or "mandatory", "an unknown word", element);
            Check(IsNumber((string?)element.Attribute("decodepth") ?? "0") && IsNumber((string?)element.Attribute("duration") ?? "0"), "no number", element);
        }

        if (name == "divemode")
            Check((string?)element.Attribute("type") is null or "apnea" or "apnoe" or "closedcircuit" or "opencircuit" or "semiclosedcircuit", "an unknown word", element);
    }

    private static bool IsNumber(string text)
        => text.Trim() is "INF" or "-INF" or "NaN" || (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number));

    private static bool IsWithin(XElement place, string name, double limit)
        => place.Element(Uddf + name) is not { } element || !double.TryParse(element.Value, CultureInfo.InvariantCulture, out var degrees) || Math.Abs(degrees) <= limit;

    private static void Check(bool isFine, string fault, XElement element)
    {
        if (!isFine) throw new InvalidDataException($"{fault}: {element}");
    }
}
