using System.Globalization;
using System.Text;
using System.Xml;
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>Writes dives into one UDDF file as other programs do, each in its own way.</summary>
public sealed record ForeignUddf
{
    private static readonly (string Id, string Name, string Location, string Environment, double Latitude, double Longitude)[] Sites =
    [
        ("site1", "Blue Hole", "Dahab", "ocean-sea", 28.5721, 34.5375),
        ("site2", "Steinbruch Horka", "Sachsen", "lake-quarry", 51.2969, 14.8833),
        ("site3", "Pier", "Gozo", "ocean-sea", 36.0532, 14.1891),
    ];

    private static readonly (string Id, string FirstName, string LastName)[] Buddies = [("b1", "Jörg", "Müller"), ("b2", "Ana", "")];

    public string Version { get; init; } = "3.2.0";

    /// <summary>Empty for none.</summary>
    public string Namespace { get; init; } = "http://www.streit.cc/uddf/3.2/";

    public string Prefix { get; init; } = "";

    public Encoding Encoding { get; init; } = new UTF8Encoding(false);

    public bool DivesComeFirst { get; init; }

    public bool HasPascalPPO2 { get; init; }

    /// <summary>Whether the profile has an extra sample between two regular ones.</summary>
    public bool HasUnevenIntervals { get; init; }

    public bool HasTanks { get; init; } = true;

    public bool HasTemperatures { get; init; } = true;

    /// <summary>False for dives that were typed by hand.</summary>
    public bool HasProfile { get; init; } = true;

    /// <summary>Writes the dives as earlier versions of this application did.</summary>
    public bool IsOlderInstallation { get; init; }

    public byte[] Write(IEnumerable<DiveLog> dives)
    {
        var file = new MemoryStream();
        Write(dives, file);
        return file.ToArray();
    }

    public void Write(IEnumerable<DiveLog> dives, Stream file)
    {
        using var writer = XmlWriter.Create(file, new() { Encoding = Encoding, Indent = true, CloseOutput = false });
        writer.WriteStartElement(Prefix, "uddf", Namespace);
        writer.WriteAttributeString("version", Version);
        Element(writer, "generator", () => Text(writer, "name", IsOlderInstallation ? "Corvane Cloud Desktop" : "Logbook of a friend"));
        if (DivesComeFirst) WriteDives(writer, dives);
        WriteShared(writer);
        if (!DivesComeFirst) WriteDives(writer, dives);
        writer.WriteEndElement();
    }

    private void WriteShared(XmlWriter writer)
    {
        Element(writer, "diver", () =>
        {
            Element(writer, "owner", () => Element(writer, "equipment", () => Element(writer, "divecomputer", () =>
            {
                writer.WriteAttributeString("id", "computer");
                Text(writer, "name", "Wrist");
                Text(writer, "model", "Wrist");
                Text(writer, "serialnumber", IsOlderInstallation ? "31204827" : "824461351");
            })));
            foreach (var (id, first, last) in Buddies)
            {
                Element(writer, "buddy", () =>
                {
                    writer.WriteAttributeString("id", id);
                    Element(writer, "personal", () =>
                    {
                        Text(writer, "firstname", first);
                        Text(writer, "lastname", last);
                    });
                });
            }
        });
        Element(writer, "divesite", () =>
        {
            foreach (var site in Sites)
            {
                Element(writer, "site", () =>
                {
                    writer.WriteAttributeString("id", site.Id);
                    Text(writer, "name", site.Name);
                    Text(writer, "environment", site.Environment);
                    Element(writer, "geography", () =>
                    {
                        Text(writer, "location", site.Location);
                        Number(writer, "latitude", site.Latitude);
                        Number(writer, "longitude", site.Longitude);
                    });
                });
            }
        });
        Element(writer, "gasdefinitions", () =>
        {
            Mix("air", 0.21);
            Mix("ean31", 0.31);
        });

        void Mix(string id, double o2) => Element(writer, "mix", () =>
        {
            writer.WriteAttributeString("id", id);
            Text(writer, "name", id.ToUpperInvariant());
            Number(writer, "o2", o2);
            Number(writer, "he", 0);
        });
    }

    private void WriteDives(XmlWriter writer, IEnumerable<DiveLog> dives) => Element(writer, "profiledata", () =>
    {
        foreach (var day in dives.Chunk(2))
        {
            Element(writer, "repetitiongroup", () =>
            {
                writer.WriteAttributeString("id", $"day{day[0].DiveLogHeader.DiveNumber}");
                foreach (var dive in day) WriteDive(writer, dive);
            });
        }
    });

    private void WriteDive(XmlWriter writer, DiveLog dive) => Element(writer, "dive", () =>
    {
        var number = dive.DiveLogHeader.DiveNumber;
        DiveLogSample[] samples = [.. dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Select(sample => DiveLogSampleUnitConverter.ToSIUnits(sample, dive))];
        writer.WriteAttributeString("id", $"dive{number}");
        Element(writer, "informationbeforedive", () =>
        {
            foreach (var link in new[] { Sites[number % Sites.Length].Id, Buddies[0].Id, number % 2 == 0 ? Buddies[1].Id : null }) Link(writer, link);
            Text(writer, "divenumber", $"{number}");
            Text(writer, "datetime", $"{DateTime.UnixEpoch.AddSeconds(dive.DiveLogHeader.Timestamp):yyyy-MM-ddTHH:mm:ss}{(IsOlderInstallation ? "Z" : "")}");
            if (HasTemperatures) Number(writer, "airtemperature", IsOlderInstallation ? 77 + 273.15 : 25 + 273.15);
            Element(writer, "equipmentused", () => Link(writer, "computer"));
        });
        if (HasTanks)
        {
            Element(writer, "tankdata", () =>
            {
                Link(writer, "ean31");
                Number(writer, "tankvolume", 0.012);
                Number(writer, "tankpressurebegin", 20_000_000);
                Number(writer, "tankpressureend", 6_000_000);
            });
        }

        if (HasProfile) Element(writer, "samples", () => WriteSamples(writer, samples, UnitConverter.MsToSeconds(dive.DiveLogHeader.SampleRateMs)));
        Element(writer, "informationafterdive", () =>
        {
            if (HasTemperatures) Number(writer, "lowesttemperature", samples.Min(sample => sample.WaterTemperature) + 273.15);
            Number(writer, "greatestdepth", Math.Round(samples.Max(sample => sample.Depth), 2));
            Number(writer, "diveduration", dive.DiveLogFooter.DiveTimeInSeconds);
            Element(writer, "notes", () => Text(writer, "para", $"Great dive no. {number}. Gas: 31 %"));
        });
    });

    private void WriteSamples(XmlWriter writer, DiveLogSample[] samples, float interval)
    {
        for (var i = 0; i < samples.Length; i++)
        {
            var sample = samples[i];
            // Nothing else happens at that moment, so only the profile is told.
            if (HasUnevenIntervals && i == samples.Length / 2) WriteWayPoint(writer, sample, i * interval - 4, isWhole: false);
            WriteWayPoint(writer, sample, i * interval, isWhole: true, isFirst: i == 0);
        }
    }

    private void WriteWayPoint(XmlWriter writer, DiveLogSample sample, float time, bool isWhole, bool isFirst = false) => Element(writer, "waypoint", () =>
    {
        if (isWhole) Number(writer, "calculatedpo2", HasPascalPPO2 ? 140_000 : 1.4);
        Number(writer, "depth", Math.Round(sample.Depth, 2));
        Number(writer, "divetime", time);
        if (isFirst) Element(writer, "switchmix", () => writer.WriteAttributeString("ref", "ean31"));
        if (HasTemperatures && isWhole) Number(writer, "temperature", sample.WaterTemperature + 273.15);
        if (isWhole) Number(writer, "nodecotime", sample.CurrentNoDecoLimit * 60);
    });

    private void Element(XmlWriter writer, string name, Action writeContent)
    {
        writer.WriteStartElement(Prefix, name, Namespace);
        writeContent();
        writer.WriteEndElement();
    }

    private void Text(XmlWriter writer, string name, string text) => writer.WriteElementString(Prefix, name, Namespace, text);

    private void Number(XmlWriter writer, string name, double value) => Text(writer, name, value.ToString(CultureInfo.InvariantCulture));

    private void Link(XmlWriter writer, string? to)
    {
        if (to is not null) Element(writer, "link", () => writer.WriteAttributeString("ref", to));
    }
}
