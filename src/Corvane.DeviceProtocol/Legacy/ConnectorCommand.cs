using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <summary>
/// One thing that is asked of a device on the bus of an older dive computer. Its text is the line for a connector program.
/// "Upload" means from the device to the application, "download" the other way.
/// </summary>
public partial record ConnectorCommand(int DeviceId, ConnectorCommand.CommandType Command)
{
    /// <summary>The first word of the line.</summary>
    public enum CommandType
    {
        RDBI,
        WDBI,
        UPLOAD,
        UPLOADCOMPRESSED,
        DOWNLOAD,
        DEVICELIST,
        UDS,
    }

    /// <summary>The words behind the first one.</summary>
    protected virtual string Words => Invariant($"{DeviceId:X2}");

    public sealed override string ToString() => $"{Command} {Words}";

    protected static string Invariant(FormattableString words) => words.ToString(CultureInfo.InvariantCulture);
}

/// <summary>Reads a value.</summary>
public sealed record RDBICommand(int DeviceId, int DataID) : ConnectorCommand(DeviceId, CommandType.RDBI)
{
    protected override string Words => Invariant($"{DeviceId:X} {DataID:X}");
}

/// <summary>Writes a value.</summary>
/// <param name="ByteList">Hexadecimal numbers of one or two digits, with a blank between them.</param>
public sealed record WDBICommand(int DeviceId, int DataID, string ByteList) : ConnectorCommand(DeviceId, CommandType.WDBI)
{
    protected override string Words => Invariant($"{DeviceId:X} {DataID:X} {ByteList}");
}

/// <summary>Sends a request as it is.</summary>
/// <param name="ByteList">As that of <see cref="WDBICommand"/>.</param>
public sealed record UDSCommand(int DeviceId, string ByteList) : ConnectorCommand(DeviceId, CommandType.UDS)
{
    protected override string Words => Invariant($"{DeviceId:X} {ByteList}");
}

/// <summary>Reads memory into a file.</summary>
public sealed record UploadCommand(int DeviceId, uint MemAddress, uint MemSize, string FilePath) : ConnectorCommand(DeviceId, CommandType.UPLOAD)
{
    protected override string Words => Invariant($"{DeviceId:X} {MemAddress:X} {MemSize:X} {FilePath}");
}

/// <summary>Reads memory into a file. The device compresses it for the way.</summary>
public sealed record UploadCompressedCommand(int DeviceId, uint MemAddress, uint MemSize, string FilePath, byte Format) : ConnectorCommand(DeviceId, CommandType.UPLOADCOMPRESSED)
{
    protected override string Words => Invariant($"{DeviceId:X} {MemAddress:X} {MemSize:X} {Format:X} {FilePath}");
}

/// <summary>Writes a file into the device's memory.</summary>
public sealed record DownloadCommand(int DeviceId, uint MemAddress, string FilePath) : ConnectorCommand(DeviceId, CommandType.DOWNLOAD)
{
    protected override string Words => Invariant($"{DeviceId:X} {MemAddress:X} {FilePath}");
}
