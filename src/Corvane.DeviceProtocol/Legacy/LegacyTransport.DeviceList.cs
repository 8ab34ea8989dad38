using System.Buffers.Binary;
using System.Globalization;
using System.Text;

namespace Corvane.DeviceProtocol.Mobile;

/// <content>Asks who is on the bus. The first dive computer ends the search.</content>
public sealed partial class LegacyTransport
{
    private const string MISSING_HARDWARE_TYPE = "xx-xx";
    private const string MISSING_LANGUAGE = "xx";

    private static async Task<bool> Describe(LoopbusDeviceVO device, LoopbusTransport requests)
    {
        return await Ask(0x8100 + device.Id, data => (device.ManufacturerId, device.Description) = (data[0], Text(data[1..])), mayBeRefused: true)
            && await Ask(0x8010, data => device.SerialNumber = Text(data))
            && await Ask(0x8011, data => device.SoftwareVersion = Text(data))
            && await Ask(0x8021, data => (device.LogUploadSupported, device.LogMemAddress, device.LogMemSize) = ReadMemory(data))
            && await Ask(0x8050, data => device.HardwareType = BitConverter.ToString(data), mayBeRefused: true)
            && await Ask(0x8012, data => device.FirmwareLanguage = ReadNumber(data).ToString("D2", CultureInfo.InvariantCulture), mayBeRefused: true)
            && await Ask(0x8020, data => (device.FirmwareDownloadSupported, device.FirmwareMemAddress, device.FirmwareMemMaxSize) = ReadMemory(data));

        async Task<bool> Ask(int identifier, Action<byte[]> note, bool mayBeRefused = false)
        {
            var reply = await requests.SendRDBIAsync(identifier);
            if (reply.Response is { } value) note(value.DataRecords);
            return reply.Response is not null || mayBeRefused && reply.NegativeResponse is not null;
        }
    }

    private static string Text(byte[] data) => Encoding.ASCII.GetString(data);

    private static int ReadNumber(byte[] data) => BinaryPrimitives.ReadInt32LittleEndian([.. data, 0, 0, 0, 0]);

    /// <summary>Whether it can be reached, its address and its size. Not all dive computers tell the last two.</summary>
    private static (bool IsSupported, uint Address, uint Size) ReadMemory(byte[] data)
        => (data[0] != 0, data.Length > 4 ? BitBuddy.ToUint(data, 1, 4) : 0, data.Length == 9 ? BitBuddy.ToUint(data, 5, 4) : 0);

    private async Task<Outcome> ListDevices(LoopbusTransport gateway, LegacyDataLink link)
    {
        Tell("400,Listing Loopbus devices...");
        GetDeviceList = [];
        var bus = await gateway.SendRDBIAsync(0x8000);
        // The first words over a new link are lost at times. Without the list nobody knows what the dive computer can do.
        if (!bus.Success) bus = await gateway.SendRDBIAsync(0x8000);
        if (!bus.Success) return new(false, "50,The dive computer doesn't answer.");
        GetDeviceList = [.. (bus.Response?.DataRecords ?? []).Select(id => new LoopbusDeviceVO { Id = id, HardwareType = MISSING_HARDWARE_TYPE, FirmwareLanguage = MISSING_LANGUAGE })];

        foreach (var device in GetDeviceList)
        {
            if (!await Describe(device, new(link, device.Id))) break;
            Tell("405," + device.DeviceListLine);
            if (device.Id is not (ConnectorCommand.HANDSET_DEVICE_ID or ConnectorCommand.GATEWAY_DEVICE_ID or 129)) continue;

            DeviceListReceived.Raise(new(device.DeviceListLine.Replace("\0", "", StringComparison.Ordinal))
            {
                BluetoothID = _connection.FoundDeviceAddress,
                BluetoothProtocol = _connection.BluetoothState == ConnectionState.ConnectedClassic ? DiveComputer.CLASSIC_PROTOCOL_NAME : DiveComputer.BTLE_PROTOCOL_NAME,
            });
            return new(true, "410,End of device list.");
        }

        return new(false, "425,Could not retrive device list.");
    }
}
