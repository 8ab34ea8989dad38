using System.Collections.Concurrent;
using System.Diagnostics;

namespace Corvane.TestKit;

/// <summary>A process for one installation after the other, as long as it lives.</summary>
internal sealed class TrialProcess : IDisposable
{
    private readonly Process _process;
    private readonly ConcurrentDictionary<int, TaskCompletionSource<TrialAnswer>> _asked = new();
    private int _orders;

    public TrialProcess()
    {
        var start = new ProcessStartInfo(DoomedProcess.ProgramPath, InstalledProgram.Argument) { RedirectStandardInput = true, RedirectStandardOutput = true };
        // There are as many processes as cores or more, and most of what they run they run once.
        (start.Environment["DOTNET_gcServer"], start.Environment["DOTNET_TieredPGO"]) = ("0", "0");
        _process = Process.Start(start)!;
        new Thread(Listen) { IsBackground = true }.Start();
    }

    public bool IsDead { get; private set; }

    /// <summary>A dead process answers that it is dead.</summary>
    public async Task<TrialAnswer> Ask(TrialOrder order)
    {
        order = order with { Number = Interlocked.Increment(ref _orders) };
        var answer = new TaskCompletionSource<TrialAnswer>(TaskCreationOptions.RunContinuationsAsynchronously);
        _asked[order.Number] = answer;
        try
        {
            lock (_process) _process.StandardInput.WriteLine(order.ToJson());
        }
        catch (IOException)
        {
            // It has just ended.
        }

        if (IsDead) answer.TrySetResult(new(order.Number) { IsDead = true });
        return await answer.Task;
    }

    public void Kill()
    {
        _process.Kill();
        _process.WaitForExit();
    }

    public void Dispose()
    {
        if (!IsDead) Kill();
        _process.Dispose();
    }

    private void Listen()
    {
        while (_process.StandardOutput.ReadLine() is { } line)
        {
            var answer = line.FromJson<TrialAnswer>()!;
            if (_asked.TryRemove(answer.Number, out var asked)) asked.SetResult(answer);
        }

        IsDead = true;
        foreach (var (number, asked) in _asked) asked.TrySetResult(new(number) { IsDead = true });
    }
}
