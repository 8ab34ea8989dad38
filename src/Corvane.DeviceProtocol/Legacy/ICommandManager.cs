namespace Corvane.DeviceProtocol;

/// <summary>Speaks with the older dive computers.</summary>
public interface ICommandManager
{
    /// <summary>Sends the image in a file to the connected dive computer. How that goes is told by events of its own.</summary>
    void DownloadFirmware(string filePath);
}
