using System.Diagnostics;
using System.Text;

namespace Corvane.DeviceProtocol;

/// <summary>A connector program as a child of this one.</summary>
public sealed class ConnectorProcess : IConnectorProcess
{
    private readonly Process _process;

    private ConnectorProcess(Process process) => _process = process;

    /// <summary>Fails when the program can't be started.</summary>
    /// <param name="path">Where the program lies.</param>
    /// <param name="arguments">What it is started with.</param>
    /// <param name="note">Names the file that remembers it until the next start.</param>
    /// <param name="hearErrors">Gets what the program writes beside its lines.</param>
    /// <param name="environment">Variables that it gets beside the application's own.</param>
    public static IConnectorProcess Start(
        string path, IEnumerable<string> arguments, string note, Action<string> hearErrors, params ReadOnlySpan<(string Name, string Value)> environment)
    {
        var leftover = new LeftoverConnector(note);
        leftover.Kill();
        var utf8 = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false);
        var start = new ProcessStartInfo(path, arguments)
        {
            UseShellExecute = false,
            CreateNoWindow = true,
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            StandardOutputEncoding = utf8,
            StandardErrorEncoding = utf8,
        };
        foreach (var (name, value) in environment) start.Environment[name] = value;
        var process = Process.Start(start)!;
        leftover.Remember(process);
        // Somebody has to read them: a program stops when this pipe is full.
        process.ErrorDataReceived += (_, line) =>
        {
            if (line.Data is { } text) hearErrors(text);
        };
        process.BeginErrorReadLine();
        return new ConnectorProcess(process);
    }

    public string? Read() => _process.StandardOutput.ReadLine();

    public async Task Write(string line) => await _process.StandardInput.BaseStream.WriteAsync(Encoding.UTF8.GetBytes(line + "\n"));

    public async Task End(CancellationToken patience)
    {
        try
        {
            // Closing waits until everything written has been read, which a program that hangs never does.
            await Task.Run(_process.StandardInput.BaseStream.Dispose, CancellationToken.None).WaitAsync(patience);
            await _process.WaitForExitAsync(patience);
        }
        catch (Exception ex) when (ex is OperationCanceledException or IOException or InvalidOperationException)
        {
            _process.Kill();
        }
    }
}
