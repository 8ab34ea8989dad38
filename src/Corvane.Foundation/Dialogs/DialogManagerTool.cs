namespace Corvane.Foundation;

/// <summary>Weights of queued dialogs; the lowest shows first.</summary>
public static class QueuePriority
{
    public const int High = 0;
    public const int Medium = 50;
    public const int Low = 100;
}

/// <summary>
/// Dialogs that nobody asked for, such as a finished download or an update, take turns here: one every half second,
/// and none over a dialog that is open. What the diver asks for is shown at once and does not wait here.
/// </summary>
/// <remarks>For the main thread.</remarks>
public static class DialogManagerTool
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(0.5);
    private static readonly PriorityQueue<Func<Task>, (int Weight, int Turn)> Pending = new();
    private static int _turn;
    private static IMainLoop? _runsOn;

    /// <param name="displayAction">Shows one dialog. It may go on after the answer; the queue does not wait for that.</param>
    /// <param name="weight">One of <see cref="QueuePriority"/>, or between them; equal weights keep their order.</param>
    public static void Add(Func<Task> displayAction, int weight)
    {
        Pending.Enqueue(displayAction, (weight, _turn++));
        if (_runsOn != MachinePorts.MainLoop) _ = ShowPending(MachinePorts.MainLoop);
    }

    private static async Task ShowPending(IMainLoop loop)
    {
        _runsOn = loop;
        while (Pending.Count > 0)
        {
            await loop.Delay(Pause);
            if (!MachinePorts.Dialogs.IsShowing) _ = Show(Pending.Dequeue());
        }

        _runsOn = null;
    }

    private static async Task Show(Func<Task> displayAction)
    {
        try
        {
            await displayAction();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"A queued dialog failed: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
