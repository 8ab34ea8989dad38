using System.Threading.Channels;

namespace Corvane.DeviceProtocol.Tests;

/// <summary>A connector that says what the test wants it to say.</summary>
internal sealed class PlayedConnector : IConnectorProcess
{
    private readonly Channel<string> _lines = Channel.CreateUnbounded<string>();

    /// <summary>The lines that answer a command. "#" in them stands for its receipt number.</summary>
    public Func<Command, string[]> Answer { get; set; } = _ => [];

    /// <summary>The commands it was given, whole.</summary>
    public List<string> Heard { get; } = [];

    public bool WasToldToEnd { get; private set; }

    public async Task<string?> Read() => await _lines.Reader.WaitToReadAsync() && _lines.Reader.TryRead(out var line) ? line : null;

    public Task Write(string line)
    {
        var command = line.FromJson<Command>()!;
        lock (Heard) Heard.Add(line);
        foreach (var answer in Answer(command)) Say(answer.Replace("#", command.ReceiptNumber.ToString(), StringComparison.Ordinal));
        return Task.CompletedTask;
    }

    public void Say(string line) => _lines.Writer.TryWrite(line);

    public void Die() => _lines.Writer.TryComplete();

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
