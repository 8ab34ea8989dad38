namespace Corvane.LogBook.DiveComputers;

/// <summary>The screen stays awake while any queue moves dives, firmware or a picture: a machine that sleeps drops the link.</summary>
internal static class ScreenAwakeDuringTransfers
{
    private static readonly string[] Transfers =
    [
        CommandEvent.DOWNLOAD_LOG, CommandEvent.DOWNLOAD_DIAG_LOG, CommandEvent.UPLOAD_FIRMWARE, CommandEvent.UPLOAD_STARTUP_IMAGE,
    ];

    private static readonly HashSet<DiveComputerQueue> Moving = [];

    public static void Follow(DiveComputerQueue queue)
    {
        var isMoving = Array.Exists(Transfers, id => queue.GetNumCommandsWithId(id) > 0);
        if (!(isMoving ? Moving.Add(queue) : Moving.Remove(queue))) return;
        if (Moving.Count == 0) Settings.AllowScreenDim();
        else Settings.RestrictScreenDim();
    }
}
