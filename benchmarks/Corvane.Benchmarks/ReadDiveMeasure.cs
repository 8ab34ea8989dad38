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
    public static Measure Create()
    {
        var folder = new TemporaryFolder();
        var file = LogFile.Of(LongDive.Swim());
        File.WriteAllBytes(folder.File(file.Name), file.Content);
        Environment.SetEnvironmentVariable("CORVANE_SIMULATE", folder.Path);

        var daemon = new BTDesktopDaemon(error => throw new IOException(error));
        var computer = Connect(daemon, new SimulatedComputers(folder.Path).All.Single().Id).Result;
        var record = ManifestParser.GetManifestRecords(computer.GetManifestAsync().Result.Data![..ManifestParser.MANIFEST_SIZE]).ManifestRecords.Single();
        var traffic = LineTraffic.Of(daemon, Read);
        // Until then the code that runs is still being compiled anew, here and in the connector.
        for (var i = 0; i < 10; i++) Read();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Dispose();
        return new("read-dive", Read, traffic.Repeat);

        // As in the application, the commands come from the main thread.
        void Read() => EventProcessor.instance.Run(async () =>
        {
            var log = await computer.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize);
            if (log.ReceivedLength != file.Content.Length) throw new InvalidDataException($"The dive did not arrive: {log.ErrorMessage}");
        }).Wait();
    }

    private static async Task<LoopbusCommunicator> Connect(BTDesktopDaemon daemon, string deviceId)
    {
        var connection = await daemon.Ask<ConnectionResult>(new ConnectCommand { CommandName = Command.CONNECT, DeviceID = deviceId, ConnectionKind = ConnectionKinds.LowEnergy }, 35_000);
        var link = new ConsoleDaemonDiveComputerDataLinkAdaptor(deviceId, connection.ConnectionKind, connection.ConnectionProtocol, daemon);
        return new(link, supportedCommands: null, SetTimeStyle.NoTimezone, targetAddress: 1);
    }
}
