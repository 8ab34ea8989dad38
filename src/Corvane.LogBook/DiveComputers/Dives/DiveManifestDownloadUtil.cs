using System.Buffers.Binary;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches a dive computer's list of its dives, and tells which of them can be downloaded.</summary>
/// <remarks>For the main thread.</remarks>
public static partial class DiveManifestDownloadUtil
{
    /// <summary>Dive computers that have no number of their own share this one.</summary>
    private const uint NoSerialNumber = uint.MaxValue;

    /// <summary>A list with more pages has no end, and counts as one that can't be read.</summary>
    internal const int MostPages = 1000;

    /// <summary>Takes the list as it was read last.</summary>
    public static void LoadManifestRecordsToAgent(DCDeviceAgent agent)
    {
        agent.ManifestCache.Clear();
        if (agent.SerialNumber != NoSerialNumber) agent.ManifestCache.AddRange(ManifestSaver.ReadManifestFile(agent));
    }

    /// <summary>
    /// Reads from the dive computer what is new in its list; to be run by the agent's queue. A failure goes to the agent's relay
    /// and leaves the list as it was.
    /// </summary>
    /// <returns>The agent's list; none after a failure.</returns>
    public static async Task<IReadOnlyList<ManifestRecord>?> RetrieveManifest(DCDeviceAgent agent)
    {
        var newest = agent.ManifestCache.FirstOrDefault()?.StartTime;
        var known = agent.ManifestCache.Select(record => record.StartTime).ToHashSet();
        var newRecords = new List<ManifestRecord>();
        var isAtEnd = false;
        for (var pages = 1; !isAtEnd; pages++)
        {
            var page = await agent.Ask(communicator => communicator.GetManifestAsync());
            var bytes = page.ReceivedBytes();
            var list = ManifestParser.GetManifestRecords(bytes);
            if (!page.Success || !list.Success || pages > MostPages)
            {
                agent.HasReadList = false;
                agent.ConnectionRelay.ReportDiveComputerResponse(page.Success ? AgentCommand.Failure<BaseResponse>("dc_bt/list_of_dives_unknown") : page);
                return null;
            }

            List<ManifestRecord> found = [.. list.ManifestRecords.TakeWhile(record => record.StartTime != newest).Where(record => known.Add(record.StartTime))];
            newRecords.AddRange(found);
            // Some begin again behind their last page, and the newest known dive may have been deleted from the dive computer.
            isAtEnd = found.Count == 0 || list.ManifestRecords.Any(record => record.StartTime == newest) || HasEmptySlot(bytes);
        }

        agent.HasReadList = true;
        agent.ManifestCache.InsertRange(0, newRecords);
        await ManifestSaver.WriteManifestFile(agent);
        return agent.ManifestCache;
    }

    /// <summary>A page without one is followed by another. A deleted dive still has its place.</summary>
    internal static bool HasEmptySlot(byte[] page) => page.Length < ManifestParser.MANIFEST_SIZE
        || page.Chunk(ManifestRecord.MANIFEST_RECORD_SIZE_BYTES)
            .Any(slot => BinaryPrimitives.ReadUInt16BigEndian(slot) is not (ushort)ManifestRecord.VALID_DIVE and not (ushort)ManifestRecord.DELETED_DIVE);
}
