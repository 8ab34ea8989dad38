using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What a diver can do with a dive computer as it stands now.</summary>
public sealed record DiveComputerOffer
{
    /// <param name="isAnotherConnected">No other is connected by itself then.</param>
    public DiveComputerOffer(DCDeviceAgent agent, bool isAnotherConnected = false)
    {
        var isConnected = agent.IsConnected;
        var comesByItself = DCAgentUtil.ConnectsByItself(agent) && agent.AutoConnection.State == AutoConnectionState.Welcome && !isAnotherConnected;
        CanConnect = !isConnected && !comesByItself;
        Download = !DCAgentUtil.IsFullQuickConnctSupport(agent) ? DownloadKind.ChosenDives
            : !DCAgentUtil.GivesSingleDives(agent) ? DownloadKind.WholeMemory
            : DownloadKind.NewDives;
        if (!isConnected || agent.DCCommandQ.WillCurrentCommandDisconnect()) return;

        if (Download == DownloadKind.NewDives) NewDives = DiveLogDownloadUtil.GetUnQueuedDives(agent);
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

    /// <summary>On the dive computer, but neither in the log book nor on their way.</summary>
    public IReadOnlyList<ManifestRecord> NewDives { get; } = [];
}
