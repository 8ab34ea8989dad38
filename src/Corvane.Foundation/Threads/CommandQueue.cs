using Corvane.Foundation.Response;

namespace Corvane.Foundation;

/// <summary>
/// Work that runs strictly one command after the other. Any thread may add to it; the thread that finds the queue
/// idle runs it, so a synchronous command added to an idle queue has run when the call returns.
/// </summary>
/// <remarks>A failing command is told to <see cref="ErrorNotifier"/>, and the next one runs. So it does when a listener fails.</remarks>
public sealed class CommandQueue
{
    private readonly Lock _lock = new();
    private readonly List<ICommand> _waiting = [];

    public event Action<ICommand>? OnStartCommand;

    /// <summary>A command has ended, with success or with a failure.</summary>
    public event Action<ICommand>? OnCommandComplete;

    /// <summary>The command was taken off the queue and will not run.</summary>
    public event Action<ICommand>? OnCommandDropped;

    /// <summary>The waiting commands changed, or the queue went idle.</summary>
    public event Action? OnCommandCountChanged;

    /// <summary>Hears the failed response and the command's subject id.</summary>
    public event Action<IResponseDTO, string>? ErrorNotifier;

    public bool OngoingAction { get; private set; }

    /// <summary>The running command, until its listeners have heard that it is complete.</summary>
    public ICommand? CurrentCommand { get; private set; }

    /// <summary>How many commands wait, without the running one.</summary>
    public int TotalCommands => Read(waiting => waiting.Count);

    /// <summary>The subject ids of the waiting commands.</summary>
    public IReadOnlySet<string> UpcomingCommands => Read(waiting => waiting.Select(command => command.SubjectId).ToHashSet());

    public List<string> GetAllUpcomingCommands() => Read(waiting => waiting.ConvertAll(command => command.SubjectId));

    public ICommand? PeekUpcoming() => Read(waiting => waiting.FirstOrDefault());

    /// <summary>Whether a command with this subject id waits; the running one does not count.</summary>
    public bool Contains(string id) => Read(waiting => waiting.Exists(command => command.SubjectId == id));

    /// <summary>How many commands with this subject id wait or run.</summary>
    public int NumCommandsWithId(string id)
        => Read(waiting => waiting.Count(command => command.SubjectId == id) + (CurrentCommand?.SubjectId == id ? 1 : 0));

    public void AddAndRun(string id, Action act, bool cannotSkip)
    {
        AddCommand(new CommandSync(id, act, cannotSkip));
        BeginCommands();
    }

    public void AddAsyncAndRun(string id, Func<Task> act, bool cannotSkip)
    {
        AddCommand(new CommandAsync(id, act, cannotSkip));
        BeginCommands();
    }

    public void PushAndRun(string id, Action act, bool cannotSkip)
    {
        AddPriorityCommand(new CommandSync(id, act, cannotSkip));
        BeginCommands();
    }

    public void PushAsyncAndRun(string id, Func<Task> act, bool cannotSkip)
    {
        AddPriorityCommand(new CommandAsync(id, act, cannotSkip));
        BeginCommands();
    }

    public void AddCommand(ICommand command) => Change(waiting => waiting.Add(command));

    /// <summary>Puts the command in front, but behind the leading commands that cannot be skipped.</summary>
    public void AddPriorityCommand(ICommand command)
        => Change(waiting => waiting.Insert(waiting.TakeWhile(other => other.CannotSkip).Count(), command));

    public void RemoveCommandsById(string id) => Drop(waiting => waiting.FindAll(command => command.SubjectId == id));

    public void RemoveCommandAtIndex(int index) => Drop(waiting => [waiting[index]]);

    /// <summary>Drops what waits. The running command runs to its end.</summary>
    public void Clear() => Drop(waiting => [.. waiting]);

    public void BeginCommands() => _ = RunCommand();

    /// <summary>Runs the waiting commands, and those added meanwhile, unless somebody does already. Never fails.</summary>
    public async Task RunCommand()
    {
        lock (_lock)
        {
            if (OngoingAction) return;
            OngoingAction = true;
        }

        while (TakeNextOrGoIdle() is { } command)
        {
            OnStartCommand.Raise(command);
            OnCommandCountChanged.Raise();
            var response = command switch
            {
                CommandAsync work => await CommandLib.InvokeAsync(work),
                CommandSync work => CommandLib.InvokeSync(work),
                _ => new CommandResponse { Success = false, ErrorMessage = "How did you get a non icommand in here" },
            };
            if (!response.Success) ErrorNotifier.Raise(response, command.SubjectId);
            OnCommandComplete.Raise(command);
        }

        OnCommandCountChanged.Raise();
    }

    /// <summary>Under one lock, so that no command is added between the last look and the end of the run.</summary>
    private ICommand? TakeNextOrGoIdle()
    {
        lock (_lock)
        {
            CurrentCommand = _waiting.FirstOrDefault();
            if (CurrentCommand is null) OngoingAction = false;
            else _waiting.RemoveAt(0);
            return CurrentCommand;
        }
    }

    private T Read<T>(Func<List<ICommand>, T> read)
    {
        lock (_lock) return read(_waiting);
    }

    private void Drop(Func<List<ICommand>, List<ICommand>> choose)
    {
        List<ICommand> dropped = [];
        Change(waiting =>
        {
            dropped = choose(waiting);
            waiting.RemoveAll(dropped.Contains);
        });
        foreach (var command in dropped) OnCommandDropped.Raise(command);
    }

    private void Change(Action<List<ICommand>> change)
    {
        lock (_lock) change(_waiting);
        OnCommandCountChanged.Raise();
    }
}
