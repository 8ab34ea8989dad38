namespace Corvane.LogBook.Support;

/// <summary>One of the support tools' commands.</summary>
/// <param name="Command">Its name, by which it is typed.</param>
/// <param name="Method">Gets the parameter, or an empty text.</param>
public sealed record ConsoleCommand(string Command, string Description, Func<string, Task> Method)
{
    /// <summary>None when the command takes nothing.</summary>
    public ConsoleParameter? Parameter { get; init; }

    /// <summary>Whoever has less can use it only when the cloud names it.</summary>
    public MCPLevel Level { get; init; }
}

/// <summary>What a command has to be told.</summary>
/// <param name="Default">An empty text when there is none.</param>
public sealed record ConsoleParameter(string Name, bool IsNumber, string Default = "");
