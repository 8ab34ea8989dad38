using System.Xml.Serialization;
using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>One text that a diver can edit, with the time of its last edit; a merge keeps the newer one.</summary>
public sealed class XMLNode
{
    /// <summary>A string, or a <see cref="Utf8Text"/> as it was read from the database.</summary>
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

    /// <summary>The text as UTF-8, for a long database column that is seldom read.</summary>
    [JsonIgnore]
    [XmlIgnore]
    public Utf8Text? Utf8
    {
        get => _value is string text ? new(text) : (Utf8Text?)_value;
        set => _value = value ?? (object)"";
    }

    /// <summary>
    /// Stamps the text as edited now. The stamp is always later than the former one, even if that came from a clock that was ahead:
    /// the diver's last edit has to win a merge.
    /// </summary>
    public void UpdateTimestamp()
    {
        Timestamp = Timestamp.Next(RemoteDateTime.UtcNow.RemoveMs());
        ReliableTime = RemoteDateTime.GetOffsetMs() != 0 ? XMLConstants.RELIABLE_TRUE : XMLConstants.RELIABLE_FALSE;
    }

    public void UpdateTimestamp(DateTime updateTime) => Timestamp = updateTime;

    public XMLNode Copy() => (XMLNode)MemberwiseClone();
}

public static class XMLNodeExtensions
{
    public static string? ValueOrEmpty(this XMLNode? node) => node is null ? "" : node.Value;
}
