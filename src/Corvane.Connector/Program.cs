/*
 * Runs one conversation with the application over standard input and output. The arguments choose
 * it: "-j" for a Conversation over a Radio, "-p" with a Bluetooth kind for a LegacyConversation;
 * others end with code 2. It runs in a task of its own until it finishes or a signal comes, and is
 * then disposed of so that links are let go.
 */
using System.Runtime.InteropServices;
using System.Text;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.Foundation;

// The standard output belongs to the lines for the application. Whatever else wants to write there writes errors.
var lines = Console.OpenStandardOutput();
Console.SetOut(Console.Error);
Logger.Current = new ErrorStreamLogger();

IConversation conversation;
switch (args)
{
    case ["-j"]:
        conversation = new Conversation(new Radio(ChooseBluetooth()), lines);
        break;
    case ["-p", "bluetooth" or "bluetooth_le"] or ["-p", "bluetooth" or "bluetooth_le", "-d", _]:
        // Without "-d" there is no fourth argument, so the device id is null and the conversation
        // picks a device itself.
        conversation = new LegacyConversation(ChooseBluetooth(), args[1] == "bluetooth" ? ConnectionKinds.Classic : ConnectionKinds.LowEnergy, args.ElementAtOrDefault(3), GetKnownIds(), lines);
        break;
    default:
        Console.Error.WriteLine("Corvane starts this program when it looks for dive computers.");
        return 2;
}

// Devices stay connected when a program just ends, so it is asked to end as if the application had gone.
var end = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndInOrder);
using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndInOrder);

var commands = new StreamReader(Console.OpenStandardInput(), new UTF8Encoding(encoderShouldEmitUTF8Identifier: false));
var talk = Task.Factory.StartNew(() => conversation.Run(commands), CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
await Task.WhenAny(talk, end.Task);
// A disposal that hangs holds up the end of the program for five seconds at most.
await Task.WhenAny(conversation.DisposeAsync().AsTask(), Task.Delay(TimeSpan.FromSeconds(5)));
return 0;

void EndInOrder(PosixSignalContext signal)
{
    // Keeps the signal from ending the process at once, which would skip the disposal.
    signal.Cancel = true;
    end.TrySetResult();
}

static string[] GetKnownIds() => Environment.GetEnvironmentVariable("CORVANE_KNOWN_COMPUTERS")?.Split(',') ?? [];

// A folder for simulation goes before real Bluetooth on any system; an empty value counts as
// unset.
static IBluetooth ChooseBluetooth() => Environment.GetEnvironmentVariable("CORVANE_SIMULATE") is { Length: > 0 } folder
    ? new SimulatedBluetooth(new SimulatedComputers(folder))
    : OperatingSystem.IsLinux() ? new BlueZBluetooth() : new AbsentBluetooth();
