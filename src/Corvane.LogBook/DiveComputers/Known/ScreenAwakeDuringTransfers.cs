namespace Corvane.LogBook.DiveComputers;

/// <summary>The screen stays awake while any queue moves dives, firmware or a picture: a machine that sleeps drops the link.</summary>
internal static class ScreenAwakeDuringTransfers
{
    private static readonly string[] Transfers =
    [
        CommandEvent.DOWNLOAD_LOG, CommandEvent.DOWNLOAD_DIAG_LOG, CommandEvent.UPLOAD_FIRMWARE, CommandEvent.UPLOAD_STARTUP_IMAGE,
    ];

    public static void Follow(DiveComputerQueue queue)
    {
        if (Array.Exists(Transfers, id => queue.GetNumCommandsWithId(id) > 0)) Settings.RestrictScreenDim(queue);
        else Settings.AllowScreenDim(queue);
    }
}
