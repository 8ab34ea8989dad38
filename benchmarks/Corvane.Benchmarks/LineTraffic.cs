using System.Diagnostics;
using Corvane.DeviceProtocol;

namespace Corvane.Benchmarks;

/// <summary>What went to the connector program and back, to be said again in lines of the same length to a child process that does nothing else.</summary>
internal sealed class LineTraffic
{
    public const string ChildArgument = "--lines-child";

    private readonly List<Exchange> _exchanges = [];
    private readonly Process _child = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [ChildArgument]) { RedirectStandardInput = true, RedirectStandardOutput = true })!;

    private LineTraffic() => AppDomain.CurrentDomain.ProcessExit += (_, _) => _child.StandardInput.Close();

    public static LineTraffic Of(BTDesktopDaemon daemon, Action work)
    {
        var traffic = new LineTraffic();
        daemon.SetLogAction(traffic.Note);
        work();
        daemon.SetLogAction(null);
        return traffic;
    }

    /// <summary>Answers each line with lines of the lengths that it begins with.</summary>
    public static int RunAsChild()
    {
        using var output = new StreamWriter(Console.OpenStandardOutput()) { AutoFlush = true };
        while (Console.ReadLine() is { } line)
        {
            foreach (var length in line[..line.IndexOf(' ')].Split(',')) output.Write(new string('x', int.Parse(length, null)) + "\n");
        }

        return 0;
    }

    public void Repeat()
    {
        foreach (var (length, answers) in _exchanges)
        {
            _child.StandardInput.Write((string.Join(',', answers) + " ").PadRight(length, 'x') + "\n");
            _child.StandardInput.Flush();
            for (var i = 0; i < answers.Count; i++) _child.StandardOutput.ReadLine();
        }
    }

    private void Note(string line)
    {
        var length = line.Length - line.IndexOf('{', StringComparison.Ordinal) - 1;
        lock (_exchanges)
        {
            if (line.StartsWith("SendCommand", StringComparison.Ordinal)) _exchanges.Add(new(length, []));
            else _exchanges[^1].Answers.Add(length);
        }
    }

    /// <summary>A command and the lines that came after it, by their lengths.</summary>
    private sealed record Exchange(int Length, List<int> Answers);
}
