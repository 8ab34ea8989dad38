using System.Globalization;
using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What older firmware needs to be asked with patience, or answers wrongly.</summary>
internal static class BluetoothBrennicFWSupportFunctions
{
    private const int SerialNumberAttempts = 5;

    /// <summary>These say that they keep their dives as the oldest models do, and keep them one by one.</summary>
    private static readonly string[] DCModelsThatSupportBrennicLike = ["OVIK", "OVIK 2", "Varrow", "Quillet", "Quillet 2"];

    /// <summary>0 when the dive computer doesn't tell it.</summary>
    /// <exception cref="TimeoutException">It answers nothing at all.</exception>
    public static async Task<uint> GetSerialNumberWithRetriesAsync(ConnectedOneTimeDevice device)
    {
        for (var attempt = 1; attempt <= SerialNumberAttempts; attempt++)
        {
            var response = await device.Communicator.GetSerialNumberAsync();
            LogManager.Trace($"StoreDiveComputer: Serial number attempt[{attempt}] code[{response.ErrorCode}] result[{response.Data}]", LogManager.LOGLEVEL.DEBUG);
            if (attempt == 1 && response.ErrorCode == DeviceResponseCodes.TIMED_OUT && await IsSilent(device.Communicator))
                throw new TimeoutException("The dive computer answers nothing.");
            if (!response.Success) continue;
            return uint.TryParse(response.Data, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var serialNumber) ? serialNumber : 0;
        }

        return 0;
    }

    /// <summary>The format in which the dive computer really hands out its dives.</summary>
    public static uint ReturnValidUploadType(uint typeData, string deviceModelName)
        => typeData == (uint)LogSupportedFormat.Brennic && DCModelsThatSupportBrennicLike.Contains(deviceModelName)
            ? (uint)LogSupportedFormat.BrennicLike
            : typeData;

    /// <summary>The oldest have no firmware id to tell, but every one a version.</summary>
    private static async Task<bool> IsSilent(IDeviceCommunicator computer)
    {
        var answer = computer.SupportsCommand(nameof(IDeviceCommunicator.GetFWIDCodeAsync))
            ? await computer.GetFWIDCodeAsync()
            : await computer.GetCurrentFirmwareVersionStringAsync();
        return answer.ErrorCode == DeviceResponseCodes.TIMED_OUT;
    }
}
