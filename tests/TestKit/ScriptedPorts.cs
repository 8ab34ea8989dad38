namespace Corvane.TestKit;

/// <summary>
/// A diver who answers dialogs and file choosers as the test says, while it lives. What was shown and opened is kept;
/// a question without an answer is closed.
/// </summary>
public sealed class ScriptedPorts : IDialogs, IToasts, IFileChoosers, IAddressOpener, IDisposable
{
    private readonly (IDialogs, IToasts, IFileChoosers, IAddressOpener) _former
        = (MachinePorts.Dialogs, MachinePorts.Toasts, MachinePorts.FileChoosers, MachinePorts.AddressOpener);

    private int _openProgress;

    public ScriptedPorts()
        => (MachinePorts.Dialogs, MachinePorts.Toasts, MachinePorts.FileChoosers, MachinePorts.AddressOpener) = (this, this, this, this);

    public Queue<AlertAnswer> Answers { get; } = new();

    /// <summary>What the next chooser returns.</summary>
    public IReadOnlyList<string> ChosenPaths { get; set; } = [];

    public List<Alert> Alerts { get; } = [];

    /// <summary>What the diver takes from a list; nothing unless the test says so.</summary>
    public int? Choice { get; set; }

    /// <summary>What the diver types when asked for a text; nothing unless the test says so.</summary>
    public Func<CancellationToken, Task<string?>> Type { get; set; } = _ => Task.FromResult<string?>(null);

    /// <summary>What the diver ticks in a list; none when they close it.</summary>
    public IReadOnlyList<int>? Ticked { get; set; }

    /// <summary>Notices, with the task that keeps them on screen.</summary>
    public List<(string Text, Task While)> Notices { get; } = [];

    public List<string> Addresses { get; } = [];

    /// <summary>Paths that were shown in the system's file manager.</summary>
    public List<string> Revealed { get; } = [];

    /// <summary>Title, proposed name, extensions and start folder of each chooser.</summary>
    public List<string> Choosers { get; } = [];

    /// <summary>The diver cancels whatever shows its progress, as soon as it does.</summary>
    public bool CancelsProgress { get; set; }

    /// <summary>The names by which file choosers offered kinds of files.</summary>
    public List<string> FileKinds { get; } = [];

    /// <summary>Progress dialogs that lie over the window now.</summary>
    public int OpenProgress => _openProgress;

    public bool IsShowing => false;

    public Task<AlertAnswer> Show(Alert alert, CancellationToken cancellation = default)
    {
        Alerts.Add(alert);
        return Task.FromResult(Answers.TryDequeue(out var answer) ? answer : AlertAnswer.Closed);
    }

    public Task<int?> Choose(string title, IReadOnlyList<string> options, int selected = -1, CancellationToken cancellation = default)
        => Task.FromResult(Choice);

    public Task<IReadOnlyList<int>?> ChooseSeveral(string title, IReadOnlyList<string> options, CancellationToken cancellation = default)
        => Task.FromResult(Ticked);

    public Task<string?> AskText(string title, string label, string text = "", TextRule? rule = null, CancellationToken cancellation = default)
        => Type(cancellation);

    public IProgressDialog ShowProgress(string title, string text, bool canCancel, bool canHide = false)
    {
        Interlocked.Increment(ref _openProgress);
        return new ScriptedProgress(this);
    }

    public void Show(string text, ToastKind kind = ToastKind.Info, string icon = "", Action? onClick = null) => ShowWhile(Task.CompletedTask, text, kind);

    public void ShowUntilClicked(string text) => Show(text);

    public void ShowWhile(Task task, string text, ToastKind kind = ToastKind.Info) => Notices.Add((text, task));

    public Task<IReadOnlyList<string>> OpenFiles(string title, IReadOnlyList<FileKind> kinds, bool several, string? startFolder = null)
        => Choose(title, "", kinds, startFolder);

    public async Task<string?> OpenFolder(string title, string? startFolder = null)
        => (await Choose(title, "", [], startFolder)).FirstOrDefault();

    public async Task<string?> SaveFile(string title, string proposedName, IReadOnlyList<FileKind> kinds, string? startFolder = null)
        => (await Choose(title, proposedName, kinds, startFolder)).FirstOrDefault();

    public void Reveal(string path) => Revealed.Add(path);

    public Task<bool> Open(string address)
    {
        Addresses.Add(address);
        return Task.FromResult(true);
    }

    public void Dispose() => (MachinePorts.Dialogs, MachinePorts.Toasts, MachinePorts.FileChoosers, MachinePorts.AddressOpener) = _former;

    private Task<IReadOnlyList<string>> Choose(string title, string name, IReadOnlyList<FileKind> kinds, string? startFolder)
    {
        FileKinds.AddRange(kinds.Select(kind => kind.Name));
        Choosers.Add(string.Join('|', title, name, string.Join(';', kinds.Select(kind => string.Join(',', kind.Extensions))), startFolder));
        return Task.FromResult(ChosenPaths);
    }

    private sealed class ScriptedProgress(ScriptedPorts ports) : IProgressDialog
    {
        private readonly CancellationTokenSource _cancelled = new();
        private int _isClosed;

        public CancellationToken Cancelled => _cancelled.Token;

        public void Report(string text, double? fraction)
        {
            if (ports.CancelsProgress) _cancelled.Cancel();
        }

        public void Dispose()
        {
            if (Interlocked.Exchange(ref _isClosed, 1) == 0) Interlocked.Decrement(ref ports._openProgress);
        }
    }
}
