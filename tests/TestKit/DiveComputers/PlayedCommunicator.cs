/*
 * Plays an IDeviceCommunicator without implementing its members: DispatchProxy generates a
 * subclass that does, and sends each call to Invoke. That looks up the command's name in Answers
 * and runs the function found there. Create makes the proxy and fills in the usual answers, which
 * a test can replace through Answer, Refuse or the dictionary itself.
 */
using System.Reflection;
using Corvane.DeviceProtocol;

namespace Corvane.TestKit;

/// <summary>
/// A connected dive computer that answers as the test says. It supports the commands that have an answer, and hangs up on
/// a farewell.
/// </summary>
public class PlayedCommunicator : DispatchProxy
{
    private EventHandler<DisconnectResult>? _onDisconnected;

    /// <summary>By the name of the command.</summary>
    public Dictionary<string, Func<object>> Answers { get; } = [];

    /// <summary>The commands in their order.</summary>
    public List<string> Received { get; } = [];

    /// <summary>
    /// Only the generated subclass has the interface, hence the way through object. An instance
    /// made with new would fail this cast.
    /// </summary>
    public IDeviceCommunicator Communicator => (IDeviceCommunicator)(object)this;

    public static PlayedCommunicator Create(string serialNumber = "1A2B3C4D", string firmwareId = "02-0A")
    {
        var played = (PlayedCommunicator)(object)Create<IDeviceCommunicator, PlayedCommunicator>();
        played.Answer(nameof(IDeviceCommunicator.GetSerialNumberAsync), serialNumber);
        played.Answer(nameof(IDeviceCommunicator.GetFWIDCodeAsync), firmwareId);
        played.Answer(nameof(IDeviceCommunicator.GetCurrentFirmwareVersionStringAsync), "93 Tec");
        played.Answers[nameof(IDeviceCommunicator.SendGracefulDisconnectAsync)] = () =>
        {
            // Listeners hear of the disconnection before the caller gets its answer.
            played.HangUp();
            return Task.FromResult(new DeviceResponse<bool> { Success = true, Data = true });
        };
        return played;
    }

    /// <summary>
    /// Fits only commands that return a Task of DeviceResponse&lt;string&gt;; others need an entry
    /// in Answers with their own type. Each call gets a new response.
    /// </summary>
    public void Answer(string command, string data) => Answers[command] = () => Task.FromResult(new DeviceResponse<string> { Success = true, Data = data });

    public void Refuse(string command, int errorCode)
        => Answers[command] = () => Task.FromResult(new DeviceResponse<string> { ErrorCode = errorCode, ErrorMessage = "No." });

    public void HangUp() => _onDisconnected?.Invoke(this, new DisconnectResult());

    protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
    {
        switch (targetMethod!.Name)
        {
            // Subscribing to the event reaches the proxy as a method call with this name.
            case "add_OnDisconnected":
                _onDisconnected += (EventHandler<DisconnectResult>)args![0]!;
                return null;
            case nameof(IDeviceCommunicator.SupportsCommand):
                return Answers.ContainsKey((string)args![0]!);
            default:
                // Noted before the lookup, so a command without an answer is in Received, too,
                // although the next line throws KeyNotFoundException for it.
                Received.Add(targetMethod.Name);
                return Answers[targetMethod.Name]();
        }
    }
}
