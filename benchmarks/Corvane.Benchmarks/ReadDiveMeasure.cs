using System.Diagnostics;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>
/// Reading a dive of four hours from a simulated dive computer through the connector program, against as many lines of
/// the same length to a child process and back.
/// </summary>
internal static class ReadDiveMeasure
{
    public const string ChildArgument = "--lines-child";

    public static Measure Create()
    {
        var folder = new TemporaryFolder();
        var file = LogFile.Of(LongDive.Swim());
        File.WriteAllBytes(folder.File(file.Name), file.Content);
        Environment.SetEnvironmentVariable("CORVANE_SIMULATE", folder.Path);

        var daemon = new BTDesktopDaemon(error => throw new IOException(error));
        var computer = Connect(daemon, new SimulatedComputers(folder.Path).All.Single().Id).Result;
        var record = ManifestParser.GetManifestRecords(computer.GetManifestAsync().Result.Data![..ManifestParser.MANIFEST_SIZE]).ManifestRecords.Single();
        var exchanges = new List<Exchange>();
        daemon.SetLogAction(line => Note(exchanges, line));
        Read();
        daemon.SetLogAction(null);
        // Until then the code that runs is still being compiled anew, here and in the connector.
        for (var i = 0; i < 10; i++) Read();

        var child = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [ChildArgument]) { RedirectStandardInput = true, RedirectStandardOutput = true })!;
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            child.StandardInput.Close();
            folder.Dispose();
        };
        return new("read-dive", Read, () => SendLines(child, exchanges));

        // As in the application, the commands come from the main thread.
        void Read() => EventProcessor.instance.Run(async () =>
        {
            var log = await computer.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize);
            if (log.ReceivedLength != file.Content.Length) throw new InvalidDataException($"The dive did not arrive: {log.ErrorMessage}");
        }).Wait();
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

    private static async Task<LoopbusCommunicator> Connect(BTDesktopDaemon daemon, string deviceId)
    {
        var connection = await daemon.Ask<ConnectionResult>(new ConnectCommand { CommandName = Command.CONNECT, DeviceID = deviceId, ConnectionKind = ConnectionKinds.LowEnergy }, 35_000);
        var link = new ConsoleDaemonDiveComputerDataLinkAdaptor(deviceId, connection.ConnectionKind, connection.ConnectionProtocol, daemon);
        return new(link, supportedCommands: null, SetTimeStyle.NoTimezone, targetAddress: 1);
    }

    private static void Note(List<Exchange> exchanges, string line)
    {
        var length = line.Length - line.IndexOf('{', StringComparison.Ordinal) - 1;
        lock (exchanges)
        {
            if (line.StartsWith("SendCommand", StringComparison.Ordinal)) exchanges.Add(new(length, []));
            else exchanges[^1].Answers.Add(length);
        }
    }

    private static void SendLines(Process child, List<Exchange> exchanges)
    {
        foreach (var (length, answers) in exchanges)
        {
            child.StandardInput.Write((string.Join(',', answers) + " ").PadRight(length, 'x') + "\n");
            child.StandardInput.Flush();
            for (var i = 0; i < answers.Count; i++) child.StandardOutput.ReadLine();
        }
    }

    /// <summary>A command and the lines that came after it, by their lengths.</summary>
    private sealed record Exchange(int Length, List<int> Answers);
}
