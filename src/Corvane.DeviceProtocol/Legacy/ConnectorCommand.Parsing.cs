/*
 * Turns a line back into the command that ToString writes so. The first word chooses the arm,
 * which splits the line again and checks the number of words. Where a path or byte list comes
 * last, the split is limited, so that this piece keeps its blanks: "DOWNLOAD 1 10000000 my
 * file.bin" gives the path "my file.bin". With too few words, no arm matches and the line is
 * refused.
 */
using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <content>What the connector program reads in a line.</content>
public partial record ConnectorCommand
{
    /// <exception cref="FormatException">The line is no command.</exception>
    public static ConnectorCommand Parse(string line) => line.Split(' ', 2)[0] switch
    {
        nameof(CommandType.DEVICELIST) when line.Split(' ') is [_, var device] => DeviceList(Number(device)),
        nameof(CommandType.RDBI) when line.Split(' ') is [_, var device, var value] => RDBI(Number(value), Number(device)),
        nameof(CommandType.WDBI) when line.Split(' ', 4) is [_, var device, var value, var bytes] => WDBI(Number(value), bytes, Number(device)),
        nameof(CommandType.UDS) when line.Split(' ', 3) is [_, var device, var bytes] => UDS(bytes, Number(device)),
        nameof(CommandType.UPLOAD) when line.Split(' ', 5) is [_, var device, var address, var size, var path] => Upload(address, size, path, Number(device)),
        nameof(CommandType.UPLOADCOMPRESSED) when line.Split(' ', 6) is [_, var device, var address, var size, var format, var path] => UploadCompressed(address, size, path, format, Number(device)),
        nameof(CommandType.DOWNLOAD) when line.Split(' ', 4) is [_, var device, var address, var path] => Download(address, path, Number(device)),
        _ => throw new FormatException("This line is no command."),
    };

    /// <summary>
    /// Device and value numbers are hexadecimal in the line: "80" gives 128, GATEWAY_DEVICE_ID.
    /// </summary>
    private static int Number(string digits) => int.Parse(digits, NumberStyles.HexNumber, CultureInfo.InvariantCulture);
}
