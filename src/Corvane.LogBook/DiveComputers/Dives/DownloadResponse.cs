using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What became of a dive that was to be fetched, or of several that were left out.</summary>
public sealed class DownloadResponse : BaseResponse
{
    public const int Log = 0;
    public const int Diagnostics = 1;

    /// <summary>The kind of dives that was to be fetched.</summary>
    public int DownloadType { get; set; }

    /// <summary>Its message is all that a diver needs. The error code's text would be wrong.</summary>
    public bool ExplainsItself { get; init; }
}
