/*
 * Checks how PairingPins deals with a dive computer that asks for a PIN: it puts the question to
 * the diver and hands the reply to a callback, which here collects it in a list. The constructor
 * starts a connection to AA that nothing completes, so a question finds an attempt in progress
 * unless a test changes that. The diver is played by the ports: Type gives the typed PIN, and the
 * queued Answers press the buttons of alerts. The task of PinCommandRequest ends when the question
 * is settled, so tests pump it before they look at the replies.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class PairingPinsTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly DeviceConnectionController _connections;
    private readonly PairingPins _pins;
    private readonly List<DeviceCommand> _answers = [];

    public PairingPinsTests()
    {
        _connections = _diver.Module.Connections;
        _pins = new PairingPins(_connections, _ => "Ines' Lorrin", _answers.Add);
        _connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
    }

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void The_PIN_that_the_diver_types_goes_to_the_dive_computer()
    {
        _diver.Ports.Type = _ => Task.FromResult<string?>("0815");
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "AA", PairingKind = "ProvidePin" }));
        var answer = Assert.IsType<PinCommand>(Assert.Single(_answers));
        // The PIN stays a text all the way, so its leading zero is kept. The reply repeats the id
        // and the kind of the request.
        Assert.Equal(("pin", "AA", "ProvidePin", "0815"), (answer.CommandName, answer.DeviceID, answer.PairingKind, answer.Pin));
        Assert.True(_connections.IsAttemptingConnection);
    }

    [Theory]
    [InlineData(AlertAnswer.Affirmed)]
    [InlineData(AlertAnswer.Dismissed)]
    [InlineData(AlertAnswer.Closed)]
    public void A_number_to_compare_is_shown_and_counts_only_when_it_is_confirmed(AlertAnswer answer)
    {
        // The answer must be in the queue before the request, since the alert takes it as soon as
        // it is shown.
        _diver.Ports.Answers.Enqueue(answer);
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "AA", PairingKind = PinCommand.ConfirmPinMatch, Pin = "471100" }));
        Assert.Contains("471100", Assert.Single(_diver.Ports.Alerts).Text);
        Assert.Equal(answer == AlertAnswer.Affirmed, _answers.OfType<PinCommand>().Any(pin => pin.Pin == "471100"));
        // Anything but a confirmation also ends the connection attempt; dismissing and closing
        // count the same.
        Assert.Equal(answer == AlertAnswer.Affirmed, _connections.IsAttemptingConnection);
    }

    [Theory]
    [InlineData(AlertAnswer.Affirmed)]
    [InlineData(AlertAnswer.Closed)]
    public void A_pairing_that_the_dive_computer_has_forgotten_is_made_anew_if_the_diver_wants_it(AlertAnswer answer)
    {
        _diver.Ports.Answers.Enqueue(answer);
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "AA", PairingKind = PinCommand.PairAnew }));
        // The consent goes back as the same kind of request with an empty PIN, as there is nothing
        // to type.
        Assert.Equal(answer == AlertAnswer.Affirmed, _answers.OfType<PinCommand>().Any(pin => pin is { PairingKind: PinCommand.PairAnew, Pin: "" }));
        Assert.Equal(answer == AlertAnswer.Affirmed, _connections.IsAttemptingConnection);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_question_goes_with_its_attempt_or_when_nobody_waits_for_it_and_leaves_the_next_one_alone(bool attemptFails)
    {
        // The diver types nothing here: the question stays open until its token is cancelled, and
        // then ends with null.
        _diver.Ports.Type = async ended =>
        {
            var closed = new TaskCompletionSource<string?>();
            await using (ended.Register(() => closed.SetResult(null))) return await closed.Task;
        };
        var asked = _pins.PinCommandRequest(new PinCommand { DeviceID = "AA" });
        if (attemptFails)
        {
            // The refusal ends the attempt that the question belongs to, and another attempt to
            // the same id starts at once.
            _diver.Bluetooth.Refuse("AA", 133);
            _connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
        }
        else
        {
            _pins.Settle("AA");
        }

        _diver.Loop.PumpUntil(asked);
        Assert.Empty(_answers);
        // In one case this is the new attempt, which must not fall with the old question. In the
        // other it is the first one, which goes on although its question was settled.
        Assert.True(_connections.IsAttemptingConnection);
    }

    [Fact]
    public void Nobody_is_asked_for_the_PIN_of_an_automatic_connection()
    {
        ConnectToDiveComputerResult? failure = null;
        // Any question to the diver would throw here and fail the test.
        _diver.Ports.Type = _ => throw new InvalidOperationException("The diver writes something else.");
        _connections.Connect("BB", "Talvin", ConnectionKinds.LowEnergy, onFail: result => failure = result, isAutomatic: true);
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "BB" }));
        // The attempt fails at the request itself, with the code for a lost pairing.
        Assert.Equal(LinkStatusCode.PAIR_LOST, failure!.ErrorCode);
        // The dive computer may have asked just before it heard that.
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "BB" }));
        Assert.Empty(_answers);
    }

    [Theory]
    [InlineData("0815")]
    [InlineData(null)]
    public void A_dive_computer_that_is_connected_may_ask_too_and_without_its_PIN_it_is_left_alone(string? typed)
    {
        var agent = _diver.Connect(PlayedCommunicator.Create("1"));
        _diver.Ports.Type = _ => Task.FromResult(typed);
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "AA" }));
        _diver.Loop.PumpAll();
        // A typed PIN leaves the link alone. Without one the computer is disconnected and marked
        // as needing its PIN, so its state no longer welcomes an automatic connection.
        Assert.Equal((typed is not null, typed is not null ? AutoConnectionState.Welcome : AutoConnectionState.NeedsPin), (agent.IsConnected, agent.AutoConnection.State));
        Assert.Equal(typed is null ? [] : [typed], _answers.OfType<PinCommand>().Select(pin => pin.Pin));
    }

    [Theory]
    [InlineData("0815")]
    [InlineData(null)]
    public void A_question_stays_when_the_dive_computer_becomes_connected_meanwhile(string? typed)
    {
        var typing = new TaskCompletionSource<string?>();
        _diver.Ports.Type = closed =>
        {
            // If the question were closed from outside, the word "closed" would turn up as the PIN
            // and the last assertion would fail.
            closed.Register(() => typing.TrySetResult("closed"));
            return typing.Task;
        };
        // Starts as a completed task, so the check below also fails if the question was never
        // asked.
        var asked = Task.CompletedTask;
        // The request is queued as an event, so it runs after the start of the connection has been
        // dealt with and before the connection is complete.
        _connections.onStartConnection += (_, _) => EventProcessor.instance.QueueEvent(() => asked = _pins.PinCommandRequest(new PinCommand { DeviceID = "AA" }));
        var agent = _diver.Connect(PlayedCommunicator.Create("1"));
        Assert.False(asked.IsCompleted);
        typing.SetResult(typed);
        _diver.Loop.PumpUntil(asked);
        _diver.Loop.PumpAll();
        Assert.Equal((typed is not null, typed is null ? AutoConnectionState.NeedsPin : AutoConnectionState.Welcome), (agent.IsConnected, agent.AutoConnection.State));
        Assert.Equal(typed is null ? [] : [typed], _answers.OfType<PinCommand>().Select(pin => pin.Pin));
    }

    [Fact]
    public void One_that_was_connected_by_itself_is_let_go_when_it_asks()
    {
        ConnectToDiveComputerResult? failure = null;
        var computer = PlayedCommunicator.Create("1");
        var agent = _diver.Connect(computer);
        computer.HangUp();
        _diver.Loop.PumpAll();
        _connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy, isAutomatic: true);
        _diver.Loop.PumpUntil(() => agent.IsConnected);
        // Added only when the agent is connected, so what it catches is the failure caused by the
        // request for a PIN.
        _connections.onFailedConnection += result => failure = result;
        _diver.Ports.Type = _ => throw new InvalidOperationException("The diver writes something else.");
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "AA" }));
        _diver.Loop.PumpUntil(() => failure is not null);
        // A connection made by itself is treated like an automatic attempt even after it has
        // succeeded: the diver is not asked, and the link is given up.
        Assert.Equal((LinkStatusCode.PAIR_LOST, false, AutoConnectionState.NeedsPin), (failure!.ErrorCode, agent.IsConnected, agent.AutoConnection.State));
        Assert.Empty(_answers);
    }

    [Fact]
    public void Without_a_PIN_an_older_dive_computer_is_let_go()
    {
        Settings.BluetoothUiMode = 1;
        _diver.Bluetooth.Refuse("AA", 133);
        // The attempt from the constructor must be over, so that the request of BB comes while
        // nothing is being connected.
        _diver.Loop.PumpUntil(() => !_connections.IsAttemptingConnection);
        _diver.Loop.PumpUntil(_pins.PinCommandRequest(new PinCommand { DeviceID = "BB" }));
        // The only reply is a command to disconnect BB, and no PIN is sent.
        Assert.Equal("BB", Assert.IsType<DisconnectCommand>(Assert.Single(_answers)).DeviceID);
    }
}
