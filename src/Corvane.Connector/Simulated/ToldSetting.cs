using System.Buffers.Binary;
using System.Globalization;
using System.Text;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>What a dive computer can be told: the command that tells it, the length of its data, and what these mean.</summary>
internal sealed record ToldSetting(string Command, int Length, Func<byte[], string> Meaning)
{
    public const int Farewell = 0x9020;
    public const int AirIntegration = 0x9076;
    public const int RevertPicture = 0x9012;

    public static IReadOnlyDictionary<int, ToldSetting> ByIdentifier { get; } = new Dictionary<int, ToldSetting>
    {
        [0x9010] = new(nameof(IDeviceCommunicator.SendUpdateStartupTextAsync), 44, data => $"start-up text: {Line(data[..22])} / {Line(data[22..])}"),
        [RevertPicture] = new(nameof(IDeviceCommunicator.SendRevertStartupImageAsync), 1, _ => "own start-up picture again"),
        [Farewell] = new(nameof(IDeviceCommunicator.SendGracefulDisconnectAsync), 1, _ => "farewell"),
        [0x9030] = new(nameof(IDeviceCommunicator.SendSetTimeAsync), 4, data => $"clock: {Time(data)}"),
        [0x9031] = new(nameof(IDeviceCommunicator.SendSetTimeAsync), 4, data => $"clock: {Time(data)} UTC"),
        [0x9032] = new(nameof(IDeviceCommunicator.SendSetTimeAsync), 4, data => $"zone: {Number(data)} minutes"),
        [0x9033] = new(nameof(IDeviceCommunicator.SendSetTimeAsync), 4, data => $"daylight saving: {(Number(data) == 0 ? "no" : "yes")}"),
        [AirIntegration] = new(nameof(IDeviceCommunicator.SendEnableAiAsync), 1, data => $"air integration: {(data[0] == AirIntegrationState(isOn: false) ? "off" : "on")}"),
        [0x9100] = new(nameof(IDeviceCommunicator.SendSpeedBoostAsync), 1, _ => "faster transfers"),
    };

    public static byte AirIntegrationState(bool isOn) => (byte)(isOn ? 0 : 0x5A);

    private static string Line(byte[] text) => Encoding.Latin1.GetString(text).TrimEnd('\0');

    private static int Number(byte[] data) => BinaryPrimitives.ReadInt32BigEndian(data);

    private static string Time(byte[] data)
        => DateTime.UnixEpoch.AddSeconds(BinaryPrimitives.ReadUInt32BigEndian(data)).ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
}
