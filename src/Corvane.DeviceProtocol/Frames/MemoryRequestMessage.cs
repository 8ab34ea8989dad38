namespace Corvane.DeviceProtocol;

/// <summary>Announces a transfer to or from a dive computer's memory.</summary>
/// <remarks>
/// <code>
/// 0      service
/// 1      data format: compression in the high half, 0 in the low one
/// 2      bytes of the size in the high half, bytes of the address in the low one
/// 3 …    address, then size, each without leading zeros
/// </code>
/// </remarks>
public abstract class MemoryRequestMessage(byte service, int dataFormat, uint memoryAddress, uint memorySize)
{
    public byte[] DataGram
    {
        get
        {
            var address = BitBuddy.ToShortest(memoryAddress);
            var size = BitBuddy.ToShortest(memorySize);
            return [service, (byte)dataFormat, (byte)((size.Length << 4) | address.Length), .. address, .. size];
        }
    }
}
