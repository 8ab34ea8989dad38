namespace Corvane.LogBook.Support;

/// <summary>One of the support tools' commands.</summary>
/// <param name="Command">Its name, by which it is typed.</param>
/// <param name="Method">Gets the parameter, or an empty text.</param>
public sealed record ConsoleCommand(string Command, string Description, Func<string, Task> Method)
{
    /// <summary>None when the command takes nothing.</summary>
    public ConsoleParameter? Parameter { get; init; }

    /// <summary>The level that a person needs for the command. The cloud can also grant them the command by its name.</summary>
    public MCPLevel Level { get; init; }
}

/// <summary>The parameter of a command.</summary>
/// <param name="Default">An empty text when there is none.</param>
public sealed record ConsoleParameter(string Name, bool IsNumber, string Default = "");
