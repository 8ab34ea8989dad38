using System.Collections.Concurrent;

namespace Corvane.DeviceProtocol.Tests;

/// <summary>A connector that says what the test wants it to say.</summary>
internal sealed class PlayedConnector : IConnectorProcess
{
    private readonly BlockingCollection<string> _lines = [];

    /// <summary>The lines that answer a command. "#" in them stands for its receipt number.</summary>
    public Func<Command, string[]> Answer { get; set; } = _ => [];

    /// <summary>The commands it was given, whole.</summary>
    public List<string> Heard { get; } = [];

    public bool WasToldToEnd { get; private set; }

    public string? Read() => _lines.TryTake(out var line, Timeout.Infinite) ? line : null;

    public Task Write(string line)
    {
        var command = line.FromJson<Command>()!;
        lock (Heard) Heard.Add(line);
        foreach (var answer in Answer(command)) Say(answer.Replace("#", command.ReceiptNumber.ToString(), StringComparison.Ordinal));
        return Task.CompletedTask;
    }

    public void Say(string line) => _lines.Add(line);

    public void Die() => _lines.CompleteAdding();

    public Task End(CancellationToken patience)
    {
        WasToldToEnd = true;
        Die();
        return Task.CompletedTask;
    }

    /// <summary>The names of the commands so far.</summary>
    public string[] Commands()
    {
        lock (Heard) return [.. Heard.Select(line => line.FromJson<Command>()!.CommandName)];
    }
}
