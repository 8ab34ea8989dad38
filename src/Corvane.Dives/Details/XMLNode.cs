using System.Xml.Serialization;
using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>One text that a diver can edit, with the time of its last edit; a merge keeps the newer one.</summary>
public sealed class XMLNode
{
    /// <summary>A string or, for as long as nobody has written another text, what was read from the file.</summary>
    private object? _value = "";

    public XMLNode()
    {
    }

    public XMLNode(string? value) => Value = value;

    /// <summary>When the text was last edited, in UTC; the minimum date when it never was.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    [XmlAttribute("ts")]
    public DateTime Timestamp { get; set; }

    /// <summary>"true" when the edit time came from a clock set by the server, "false" when not, empty when never stamped.</summary>
    [JsonConverter(typeof(StripEmptyStringJsonConverter))]
    [XmlAttribute("r")]
    public string? ReliableTime { get; set; } = "";

    /// <summary>Null or empty when the diver has entered nothing: an empty text comes back from JSON as null.</summary>
    [JsonConverter(typeof(StripEmptyStringJsonConverter))]
    [XmlText]
    public string? Value
    {
        get => _value is Utf8Text utf8 ? utf8.ToString() : (string?)_value;
        set => _value = value;
    }

    /// <summary>The same text for a column that is long and seldom asked for.</summary>
    [JsonIgnore]
    [XmlIgnore]
    public Utf8Text? Utf8
    {
        get => _value is string text ? new(text) : (Utf8Text?)_value;
        set => _value = value ?? (object)"";
    }

    /// <summary>
    /// Stamps the text as edited now. It is always later than the text that it replaces, whose clock may have been ahead: the
    /// diver's last word counts.
    /// </summary>
    public void UpdateTimestamp()
    {
        var (now, replaced) = (RemoteDateTime.UtcNow.RemoveMs(), Timestamp.RemoveMs());
        Timestamp = now > replaced || replaced == DateTime.MaxValue.RemoveMs() ? now : replaced.AddSeconds(1);
        ReliableTime = RemoteDateTime.GetOffsetMs() != 0 ? XMLConstants.RELIABLE_TRUE : XMLConstants.RELIABLE_FALSE;
    }

    public void UpdateTimestamp(DateTime updateTime) => Timestamp = updateTime;
}

public static class XMLNodeExtensions
{
    public static string? ValueOrEmpty(this XMLNode? node) => node is null ? "" : node.Value;
}
