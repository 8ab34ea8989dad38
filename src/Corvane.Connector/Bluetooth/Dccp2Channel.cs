/*
 * Writes chunks to the dive computer, and turns a status other than 0 into a failure that names
 * it.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The channel to a dive computer of the second generation.</summary>
internal sealed class Dccp2Channel(IGattLink link) : GattChannel(link, DiveComputerService.Dccp2, DiveComputerService.Dccp2)
{
    private const int WRITE_FAIL_ERROR_CODE = 13;

    protected override int DesiredMtu => 512;

    public override async Task<DataLinkSendResult> WriteAsync(byte[] chunk) => await Write(chunk).ConfigureAwait(false) is not 0 and var status
        ? Fail(WRITE_FAIL_ERROR_CODE, $"Failed to write DCCP2 chunk. Status={status}")
        : new() { Success = true };

    /// <summary>
    /// Anything above the smallest will do: 185 is enough, though 512 is wished for.
    /// </summary>
    protected override bool IsEnough(int mtu) => mtu != IGattLink.SmallestMtu;
}
