using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// The ids in the document of one dive. Older installations take the dive's key from its id, and know sites and deco models
/// by theirs, so these stay as they are. A buddy's name gets its id last, as it may be the same as another element's id.
/// </summary>
internal sealed class UddfIds
{
    private readonly HashSet<string> _taken = [];

    public UddfIds(DiveLog dive, string site)
    {
        Dive = Claim(DiveLogSerialNumberUtil.GetDiveID(dive));
        DecoModel = UDDFDecoModelImportData.DecoModelToUDDFString(dive.DiveLogHeader.DecoModel);
        _taken.Add(DecoModel);
        Site = Claim(site);
        Profile = Claim("profile_" + Dive);
        Computer = Claim($"{DiveLogProductUtil.FriendlyProductName(dive.FinalLog)}_{DiveLogSerialNumberUtil.GetSerialString(dive)}");
        Owner = Claim("owner");
        Group = Claim("group");
    }

    public string Dive { get; }

    /// <summary>Empty for an unknown model. Not every model has an element of its own.</summary>
    public string DecoModel { get; }

    public string Site { get; }

    public string Profile { get; }

    public string Computer { get; }

    public string Owner { get; }

    public string Group { get; }

    /// <summary>Makes an id of the text that nothing else in the document has.</summary>
    public string Claim(string text)
    {
        text = XmlText.WithoutControlCharacters(text);
        var id = text;
        for (var i = 2; !_taken.Add(id); i++) id = string.Create(CultureInfo.InvariantCulture, $"{text}_{i}");
        return id;
    }
}
