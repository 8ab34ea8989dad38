namespace Corvane.LogBook.DiveComputers;

/// <summary>The file that holds what this installation has learned of the models since it was made.</summary>
public sealed class ClientFirmwareProductData
{
    public int Version { get; set; } = 3;

    /// <summary>Who wrote it; empty for none.</summary>
    public string AppVersion { get; set; } = "";

    /// <summary>When it was written, in seconds of the local clock.</summary>
    public long LastUpdatedUnixTS { get; set; }

    public FirmwareProductSupportData Data { get; set; } = [];
}
