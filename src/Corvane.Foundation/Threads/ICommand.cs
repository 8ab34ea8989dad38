namespace Corvane.Foundation;

/// <summary>One piece of work in a <see cref="CommandQueue"/>.</summary>
public interface ICommand
{
    /// <summary>What the work is about; several commands may share it.</summary>
    string SubjectId { get; }

    /// <summary>Commands that are pushed to the front stay behind this one.</summary>
    bool CannotSkip { get; }
}

public sealed class CommandSync(string actionId, Action commandAction, bool cantSkip) : ICommand
{
    public string SubjectId { get; set; } = actionId;

    public Action CommandAction { get; set; } = commandAction;

    public bool CannotSkip { get; set; } = cantSkip;
}

public sealed class CommandAsync(string actionId, Func<Task> commandAction, bool cantSkip) : ICommand
{
    public string SubjectId { get; set; } = actionId;

    public Func<Task> CommandAction { get; set; } = commandAction;

    public bool CannotSkip { get; set; } = cantSkip;
}
