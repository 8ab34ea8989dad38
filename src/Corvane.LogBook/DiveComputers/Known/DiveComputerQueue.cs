using Corvane.Foundation.Response;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// All that is to be said to one dive computer, one command after the other. Some transfers end the connection: such a
/// final action runs when everything else is done, and nothing is taken on behind it.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed class DiveComputerQueue
{
    private static readonly string[] UserFacingCommands =
    [
        CommandEvent.DOWNLOAD_DIAG_LOG, CommandEvent.DOWNLOAD_LOG, CommandEvent.UPLOAD_STARTUP_IMAGE, CommandEvent.REVERT_STARTUP_IMAGE,
        CommandEvent.UPLOAD_STARTUP_TEXT, CommandEvent.UPLOAD_FIRMWARE, CommandEvent.ENABLE_AI, CommandEvent.DOWNLOAD_DIVE_COMPUTER_MANIFEST,
    ];

    private readonly CommandQueue _commandQ = new();
    private readonly Dictionary<ICommand, TaskCompletionSource<CommandEnd>> _ends = [];

    /// <summary>How many commands of a run are done, by their id.</summary>
    private readonly Dictionary<string, int> _done = [];
    private (Func<Task> Action, TaskCompletionSource<CommandEnd> End)? _finalAction;
    private bool _currentFailed;

    public DiveComputerQueue()
    {
        _commandQ.OnStartCommand += CommandStarted;
        _commandQ.OnCommandComplete += CommandCompleted;
        _commandQ.OnCommandDropped += command => End(command, CommandEnd.Dropped);
        _commandQ.OnCommandCountChanged += CommandQueueChanged;
        _commandQ.ErrorNotifier += OnError;
    }

    public event Action<ICommand>? OnStartCommand;

    public event Action<ICommand>? OnCommandComplete;

    public event Action? OnCommandCountChanged;

    /// <summary>Empty when no final action waits.</summary>
    public string FinalActionId { get; private set; } = "";

    /// <summary>Ends once with the command, however that ends. Never fails.</summary>
    public Task<CommandEnd> AddToQueue(string id, Func<Task> action, bool cannotSkip = false)
    {
        var end = new TaskCompletionSource<CommandEnd>(TaskCreationOptions.RunContinuationsAsynchronously);
        Add(id, action, cannotSkip, end);
        return end.Task;
    }

    /// <inheritdoc cref="AddToQueue(string, Func{Task}, bool)"/>
    public Task<CommandEnd> AddToQueue(string id, Action action, bool cannotSkip = false) => AddToQueue(
        id,
        () =>
        {
            action();
            return Task.CompletedTask;
        },
        cannotSkip);

    /// <summary>For a transfer after which the dive computer hangs up. There is one at a time: the newer replaces the one that waits.</summary>
    public Task<CommandEnd> QueueFinalAction(string id, Func<Task> action)
    {
        var former = _finalAction;
        var end = new TaskCompletionSource<CommandEnd>(TaskCreationOptions.RunContinuationsAsynchronously);
        (_finalAction, FinalActionId) = ((action, end), id);
        former?.End.SetResult(CommandEnd.Dropped);
        CommandQueueChanged();
        return end.Task;
    }

    public void ClearFinalAction()
    {
        if (_finalAction is not { } former) return;
        (_finalAction, FinalActionId) = (null, "");
        former.End.SetResult(CommandEnd.Dropped);
        CommandQueueChanged();
    }

    /// <summary>Whether the dive computer will hang up after what runs now.</summary>
    public bool WillCurrentCommandDisconnect() => CurrentCommand()?.SubjectId is CommandEvent.UPLOAD_STARTUP_IMAGE or CommandEvent.UPLOAD_FIRMWARE;

    /// <summary>Firmware is on its way to the dive computer, or waits to be sent.</summary>
    public bool IsUpdatingFirmware => FinalActionId == CommandEvent.UPLOAD_FIRMWARE || CurrentCommand()?.SubjectId == CommandEvent.UPLOAD_FIRMWARE;

    public ICommand? CurrentCommand() => _commandQ.CurrentCommand;

    public bool IsOngoing() => _commandQ.OngoingAction;

    /// <summary>How many commands wait, the final action among them.</summary>
    public int TotalCommands() => _commandQ.TotalCommands + (_finalAction is null ? 0 : 1);

    /// <summary>How many commands with this id wait or run.</summary>
    public int GetNumCommandsWithId(string id) => _commandQ.NumCommandsWithId(id);

    /// <summary>How far the run of equal commands is to which the running one belongs.</summary>
    /// <param name="fraction">Of the running command.</param>
    public float GetProgress(float fraction)
    {
        if (CurrentCommand()?.SubjectId is not { } id) return fraction;
        var done = _done.GetValueOrDefault(id);
        return (done + fraction) / (done + GetNumCommandsWithId(id));
    }

    /// <summary>Whether a command with this id waits.</summary>
    public bool Contains(string id) => _commandQ.Contains(id);

    /// <summary>Drops what waits, but for the final action.</summary>
    public void Clear() => _commandQ.Clear();

    public void RemoveCommandsById(string id) => _commandQ.RemoveCommandsById(id);

    /// <param name="id">Of a waiting command or of the final action.</param>
    /// <param name="occurrence">Which of the commands with that id, counted from 1.</param>
    public void RemoveCommandByOccurrence(string id, int occurrence)
    {
        if (id == FinalActionId) ClearFinalAction();
        else if (GetActualPositionInQueue(id, occurrence) is >= 0 and var position) _commandQ.RemoveCommandAtIndex(position);
    }

    /// <summary>Counted from 0; -1 when there are fewer.</summary>
    public int GetActualPositionInQueue(string id, int occurrence) => _commandQ.GetAllUpcomingCommands()
        .Index()
        .Where(command => command.Item == id)
        .Select(command => command.Index)
        .Skip(occurrence - 1)
        .FirstOrDefault(-1);

    public bool IsCommandUserFacing(string id) => UserFacingCommands.Contains(id);

    /// <summary>Such a command belongs to the run of dives that are being fetched.</summary>
    public bool IsPartOfDownloadCollapse(string id)
        => id is CommandEvent.DOWNLOAD_LOG or CommandEvent.DOWNLOAD_DIAG_LOG && CurrentCommand()?.SubjectId == id;

    /// <summary>What the diver will see happen next, if there is anything.</summary>
    public string? GetNextUserShowingCommand()
        => _commandQ.GetAllUpcomingCommands().Find(id => IsCommandUserFacing(id) && !IsPartOfDownloadCollapse(id))
            ?? (_finalAction is null ? null : FinalActionId);

    /// <summary>What waits, as the diver sees it: a run of dives is one thing.</summary>
    public List<string> GetAllUpcomingCommands()
    {
        var ids = _commandQ.GetAllUpcomingCommands().FindAll(IsCommandUserFacing);
        foreach (var run in new[] { CommandEvent.DOWNLOAD_LOG, CommandEvent.DOWNLOAD_DIAG_LOG }) CondenseQueue(ids, run);
        if (_finalAction is not null) ids.Add(FinalActionId);
        return ids;
    }

    /// <summary>Leaves the first of the commands with this id.</summary>
    public static List<string> CondenseQueue(List<string> ids, string id)
    {
        var first = ids.IndexOf(id);
        if (first >= 0) ids.RemoveAll(other => other == id);
        if (first >= 0) ids.Insert(first, id);
        return ids;
    }

    private void Add(string id, Func<Task> action, bool cannotSkip, TaskCompletionSource<CommandEnd> end)
    {
        if (id != CommandEvent.CLEAR && WillCurrentCommandDisconnect())
        {
            end.SetResult(CommandEnd.Dropped);
            return;
        }

        var command = new CommandAsync(id, action, cannotSkip);
        _ends[command] = end;
        _commandQ.AddCommand(command);
        _commandQ.BeginCommands();
    }

    private void CommandQueueChanged()
    {
        ScreenAwakeDuringTransfers.Follow(this);
        OnCommandCountChanged.Raise();
        if (_finalAction is not { } final || CurrentCommand() is not null) return;
        var id = FinalActionId;
        (_finalAction, FinalActionId) = (null, "");
        Add(id, final.Action, cannotSkip: false, final.End);
    }

    private void CommandStarted(ICommand command)
    {
        _currentFailed = false;
        OnStartCommand.Raise(command);
    }

    private void CommandCompleted(ICommand command)
    {
        _done[command.SubjectId] = Contains(command.SubjectId) ? _done.GetValueOrDefault(command.SubjectId) + 1 : 0;
        OnCommandComplete.Raise(command);
        End(command, _currentFailed ? CommandEnd.Failed : CommandEnd.Done);
    }

    private void End(ICommand command, CommandEnd how)
    {
        if (_ends.Remove(command, out var end)) end.SetResult(how);
    }

    private void OnError(IResponseDTO response, string id)
    {
        _currentFailed = true;
        LogManager.Trace($"DCCommandQueue Error[{id}]: {response.ErrorMessage}\n{response.Exception}", LogManager.LOGLEVEL.ERROR);
    }
}
