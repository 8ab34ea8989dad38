/*
 * Builds, once when the type is first used, a table of simulated dive computers, each with a
 * script of request patterns and the bytes that answer them. A family method picks the lines a
 * device has, and Computer puts them into the device. Each line starts in Read or Write, which
 * build a request and its reply from the protocol's message classes, and ends in Line, which wraps
 * both for the link. The bytes therefore follow those classes, and a change there changes the
 * scripts too.
 */
using System.Globalization;
using System.Text;
using Corvane.DeviceProtocol;

namespace Corvane.TestKit;

/// <summary>The dive computers that answer from scripts: who they are, and their replies to what is asked when one is connected and set up.</summary>
/// <remarks><c>dotnet run scripts/write-mock-computers.cs</c> writes the scripts. They are stale until then.</remarks>
public static class StandardMockComputers
{
    /// <summary>
    /// Sender of each request and receiver of each reply; Line swaps the two addresses.
    /// </summary>
    private const int CLIENT_CAN_ID = 0xFF;

    /// <summary>The dive computer's address on its bus.</summary>
    private const int DC_CAN_ID = 1;

    /// <summary>
    /// These identifiers go into the request and are repeated in its reply, so one constant sets
    /// both halves of a script line.
    /// </summary>
    private const int SerialNumber = 0x8010;
    private const int FirmwareVersion = 0x8011;
    private const int FirmwareLanguage = 0x8012;
    private const int FirmwareId = 0x8050;
    private const int StartupText = 0x9010;
    private const int RevertStartupImage = 0x9012;
    private const int GracefulDisconnect = 0x9020;
    private const int Time = 0x9030;
    private const int AirIntegration = 0x9076;
    private const int SpeedBoost = 0x9100;

    /// <summary>By the name of the script's file.</summary>
    public static IReadOnlyDictionary<string, MockDiveComputer> All { get; } = new Dictionary<string, MockDiveComputer>
    {
        ["dunnel.json"] = Brennic("10:00:00:00:00:01", 0x2A11, "Dunnel"),
        ["brennic.json"] = Brennic("10:00:00:00:00:02", 0x12C7D, "Brennic"),
        ["quillet.json"] = Quillet("13:00:00:00:00:03", 0xA3F51E, "Quillet", ConnectionKinds.Classic, [0x09, 0x09]),
        ["quillet2.json"] = Quillet("13:00:00:00:00:04", 0xB80C22, "Quillet 2", ConnectionKinds.DualMode, [0x08, 0xA0], Write(SpeedBoost)),
        ["ovik.json"] = Quillet("13:00:00:00:00:05", 0xD40190, "Ovik", ConnectionKinds.Classic, [0x0A, 0x0A]),
        ["varrow.json"] = Varrow("00:00:00:00:00:06", 0x1A00C7F3, "Varrow", ConnectionKinds.DualMode, [0x0C, 0x0D]),
        ["varrowai.json"] = Varrow("00:00:00:00:00:07", 0x1A40D218, "Varrow AI", ConnectionKinds.LowEnergy, [0x0D, 0x0D], WithAirIntegration),
        ["ovik2.json"] = Varrow("00:00:00:00:00:08", 0xD6B7719, "Ovik 2", ConnectionKinds.LowEnergy, [0x0E, 0x0D], WithAirIntegration),
        ["hessik_dc.json"] = Varrow("00:00:00:00:00:09", 0x3C7712AE, "Hessik", ConnectionKinds.LowEnergy, [0x1F, 0x0A], WithAirIntegration),
        ["hessik_aobt.json"] = Varrow("00:00:00:00:00:0A", 0x3C7713B5, "Hessik", ConnectionKinds.LowEnergy, [0x1F, 0x0A], WithAirIntegration),
        ["unknown.json"] = Varrow("00:00:00:00:00:0B", 0x1234ABCD, "Unknown Device", ConnectionKinds.DualMode, [0x99, 0x99]),
        ["talvin.json"] = Varrow("00:00:00:00:00:0C", 0x31F4A82C, "Talvin", ConnectionKinds.LowEnergy, [0x15, 0x12]),
    };

    /// <summary>
    /// A write that is accepted and a read that answers the single byte 0.
    /// </summary>
    private static MockDataLinkLine[] WithAirIntegration => [Write(AirIntegration), Read(AirIntegration, 0)];

    /// <summary>
    /// Shorter than the other scripts: it has no line for FirmwareId, FirmwareLanguage or Time.
    /// </summary>
    private static MockDiveComputer Brennic(string id, uint serialNumber, string name)
        => Computer(id, name, ConnectionKinds.Classic, Serial(serialNumber), Version, Write(GracefulDisconnect), Write(StartupText));

    /// <summary>
    /// Seven common lines, then those in more. Quillet 2 has eight, because it also accepts a write
    /// of SpeedBoost.
    /// </summary>
    private static MockDiveComputer Quillet(string id, uint serialNumber, string name, int kind, byte[] firmwareId, params MockDataLinkLine[] more)
        => Computer(id, name, kind, [
            Serial(serialNumber), Read(FirmwareId, firmwareId), Version, Read(FirmwareLanguage, 1),
            Write(GracefulDisconnect), Write(StartupText), Write(Time), .. more]);

    /// <summary>
    /// A Quillet script with one more write, followed by the device's own lines: Varrow has 7 + 1 =
    /// 8, and Varrow AI 8 + 2 = 10.
    /// </summary>
    private static MockDiveComputer Varrow(string id, uint serialNumber, string name, int kind, byte[] firmwareId, params MockDataLinkLine[] more)
        => Quillet(id, serialNumber, name, kind, firmwareId, [Write(RevertStartupImage), .. more]);

    private static MockDiveComputer Computer(string id, string name, int kind, params MockDataLinkLine[] script)
        => new() { ConnectionId = id, Description = name, ConnectionType = kind, DataLinkScript = [.. script] };

    private static MockDataLinkLine Version => Read(FirmwareVersion, "AAAA"u8.ToArray());

    /// <summary>
    /// The number travels as text, not as binary: 0x2A11 becomes the four ASCII characters 2A11.
    /// There is no padding, so 0x12C7D gives five bytes and 0xD6B7719 seven.
    /// </summary>
    private static MockDataLinkLine Serial(uint serialNumber) => Read(SerialNumber, Encoding.ASCII.GetBytes(serialNumber.ToString("X", CultureInfo.InvariantCulture)));

    /// <summary>
    /// The request holds only the identifier; the value is in the reply alone.
    /// </summary>
    private static MockDataLinkLine Read(int identifier, params byte[] value)
        => Line(new ReadDataByIdentifierMessage(identifier).DataGram, new ReadDataByIdentifierResponse(identifier, value).DataGram);

    /// <summary>Accepts whatever value is written: the match ends before the data.</summary>
    private static MockDataLinkLine Write(int identifier)
        => Line(new WriteDataByIdentifierMessage(identifier, []).DataGram, new WriteDataByIdentifierResponse(identifier).DataGram);

    /// <summary>
    /// The request is kept as a bare datagram to compare with, while the reply is already SLIP
    /// encoded, ready to be sent as it is. Reads and writes both pass here, so the length is
    /// ignored for both.
    /// </summary>
    private static MockDataLinkLine Line(byte[] request, byte[] reply) => new()
    {
        MatchMessage = new LoopbusLinkMessageDCCP1(CLIENT_CAN_ID, DC_CAN_ID, 0, request).DataGram,
        // The length, which the data make longer.
        MatchIgnoreOffsets = [2, 3],
        ReplyBytes = SLIPUtil.Encode(new LoopbusLinkMessageDCCP1(DC_CAN_ID, CLIENT_CAN_ID, 0, reply).DataGram),
    };
}
