using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What a diver can do with a dive computer as it stands now.</summary>
public sealed record DiveComputerOffer
{
    /// <param name="canComeByItself">Nothing keeps the program from connecting it, such as another one on the line.</param>
    public DiveComputerOffer(DCDeviceAgent agent, bool canComeByItself = true)
    {
        var isConnected = agent.IsConnected;
        var comesByItself = DCAgentUtil.ConnectsByItself(agent) && agent.AutoConnection.State == AutoConnectionState.Welcome && canComeByItself;
        CanConnect = !isConnected && !comesByItself;
        Download = !DCAgentUtil.IsFullQuickConnctSupport(agent) ? DownloadKind.ChosenDives
            : !DCAgentUtil.GivesSingleDives(agent) ? DownloadKind.WholeMemory
            : DownloadKind.NewDives;
        if (!isConnected || agent.DCCommandQ.WillCurrentCommandDisconnect()) return;
        if (agent.HasReadList == false)
        {
            CanDownload = NeedsNewConnection = true;
            return;
        }

        if (Download == DownloadKind.NewDives)
        {
            NewDives = DiveLogDownloadUtil.GetUnQueuedDives(agent);
            KnowsNewDives = agent.HasReadList == true || NewDives.Count > 0;
        }

        CanDownload = Download switch
        {
            DownloadKind.NewDives => NewDives.Count > 0,
            DownloadKind.WholeMemory => agent.DCCommandQ.GetNumCommandsWithId(CommandEvent.DOWNLOAD_LOG) == 0,
            _ => true,
        };
    }

    /// <summary>It isn't connected, and waits for the diver to ask for that.</summary>
    public bool CanConnect { get; }

    public DownloadKind Download { get; }

    public bool CanDownload { get; }

    /// <summary>Its list of dives could not be read, which only another connection can mend. A download begins with that.</summary>
    public bool NeedsNewConnection { get; }

    /// <summary>Before its list has been read, none doesn't mean that there are none.</summary>
    public bool KnowsNewDives { get; }

    /// <summary>On the dive computer, but neither in the log book nor on their way.</summary>
    public IReadOnlyList<ManifestRecord> NewDives { get; } = [];
}
