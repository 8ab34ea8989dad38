using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Makes plain logs of what dive computers send, and names them.</summary>
internal static class ReceivedLog
{
    private const int MemoryLength = 131_200;

    /// <summary>One dive. Not all dive computers can compress: these send as much memory as the dive may take at most.</summary>
    public static byte[] ExpandDive(this DeviceResponse<byte[]> received, DCDeviceAgent agent)
    {
        if (received.IsCompressed) return Expand(received, DiveLogByteDecompression.DATA_FORMAT_SELECTIVE, agent);
        var memory = received.ReceivedBytes();
        return QuilletNativeLogParser.FindEnd(memory) is >= 0 and var end ? memory[..end] : memory;
    }

    /// <summary>One dive in the native form, whose final record tells that all of it has come.</summary>
    public static byte[] ExpandWholeDive(this DeviceResponse<byte[]> received, DCDeviceAgent agent)
    {
        var log = received.ExpandDive(agent);
        return QuilletNativeLogParser.FindEnd(log) >= 0 ? log : throw new InvalidDataException("The log was cut short.");
    }

    /// <summary>The whole log memory of a dive computer of the oldest kind.</summary>
    public static byte[] ExpandMemory(this DeviceResponse<byte[]> received, DCDeviceAgent agent)
    {
        var memory = Expand(received, DiveLogByteDecompression.DATA_FORMAT_BRENNIC, agent);
        return memory.Length == MemoryLength ? memory : throw new InvalidDataException($"{memory.Length} bytes of memory came instead of {MemoryLength}.");
    }

    private static byte[] Expand(DeviceResponse<byte[]> received, uint dataFormat, DCDeviceAgent agent)
        => DiveLogByteDecompression.DecompressLog(received.ReceivedBytes(), dataFormat, agent.Session.Account.Config.DataPath)!;
}
