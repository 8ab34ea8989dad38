namespace Corvane.LogBook.DiveComputers;

/// <summary>How a command of a <see cref="DiveComputerQueue"/> ended.</summary>
public enum CommandEnd
{
    /// <summary>It ran to its end, whatever the dive computer answered.</summary>
    Done,

    /// <summary>The command has ended with an exception.</summary>
    Failed,

    /// <summary>It never ran: the queue refused it, or it was taken off again.</summary>
    Dropped,
}
