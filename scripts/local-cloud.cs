/*
 * Holds a LocalCloud and a CloudInstallation open while the main path waits on the task of one
 * TaskCompletionSource. A signal runs End, which completes that task, so control leaves the try
 * block and the using declarations dispose both objects, the installation first.
 */
#:project ../tests/LogBookKit/LogBookKit.csproj
#:property PublishAot=false

// Plays the cloud on this machine until Ctrl+C, for any number of installations: dotnet run scripts/local-cloud.cs
using System.Runtime.InteropServices;
using Corvane.TestKit;

var artifacts = Path.GetFullPath(Path.Combine((string)AppContext.GetData("EntryPointFileDirectoryPath")!, "..", "artifacts"));
var folder = Path.Combine(artifacts, "local-cloud");
var end = new TaskCompletionSource();
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
try
{
    using var cloud = new LocalCloud(folder);
    using var installation = new CloudInstallation(Path.Combine(artifacts, "app"), cloud);
    Console.WriteLine($"""
        The cloud is at {cloud.Address}
        In {folder} lie its file, its e-mails and log.txt. faults.json there stages faults, as CloudFaults tells.
        """);
    await end.Task;
}
catch (IOException ex) when (ex.InnerException is Microsoft.AspNetCore.Connections.AddressInUseException)
{
    Console.WriteLine("The cloud runs already.");
}

void End(PosixSignalContext signal)
{
    // Otherwise the signal would end the process at once, before anything is disposed.
    signal.Cancel = true;
    // A second signal finds the task completed, where SetResult would throw.
    end.TrySetResult();
}
