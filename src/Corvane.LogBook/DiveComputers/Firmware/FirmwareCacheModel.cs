using System.Xml.Linq;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The firmware catalogue as it came last.</summary>
public sealed class FirmwareCacheModel
{
    /// <summary>The last that could be read; none before.</summary>
    public XDocument? FirmwareManifestDocument { get; internal set; }

    /// <summary>Until then a catalogue is good enough, in seconds of the local clock.</summary>
    public long NextFetchTime { get; internal set; }

    public FirmwareInformationResponse? LastFetchResponse { get; internal set; }
}
