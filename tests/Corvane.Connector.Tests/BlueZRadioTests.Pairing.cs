using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <content>Pairings, and what the diver is asked for them.</content>
public sealed partial class BlueZRadioTests
{
    /// <summary>The computer answers it.</summary>
    private static byte[] Request => ConnectionProtocols.GetProtocolSlipPacket(ConnectionProtocols.DCCP1, 0xFF, 0x01, 0, new ReadDataByIdentifierMessage(0x8010).DataGram);

    [Theory]
    [InlineData(false, "0427", 0)]
    [InlineData(true, "000427", 0)]
    [InlineData(false, "1234", LinkStatusCode.CONNECT_ERROR)]
    [InlineData(true, "", LinkStatusCode.CONNECT_ERROR)]
    public async Task A_pairing_asks_the_diver(bool compares, string answer, int code)
    {
        _folder.SetFaults(Varrow2, new { Pin = "0427", ComparesPin = compares });
        _radio.PinRequested += question =>
        {
            Assert.Equal((VarrowId, compares ? PinCommand.ConfirmPinMatch : PinCommand.ProvidePin, compares ? "000427" : null), (question.DeviceID, question.PairingKind, question.Pin));
            _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = answer });
        };
        Assert.Equal(code, (await _radio.Connect(VarrowId, 2, default)).Result.ErrorCode);
        await Patience.Until(() => _blueZ.IsConnected(VarrowId) == (code == 0));
    }

    [Fact]
    public async Task A_computer_can_be_paired_without_being_connected()
    {
        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        AnswerPins();
        Assert.True((await _radio.Pair(VarrowId, 2)).Success);
        Assert.Equal(["mouse", VarrowId], (await _radio.GetBondedDevices()).BondedDevices.Select(device => device.Id).OrderDescending());
        Assert.False(_blueZ.IsConnected(VarrowId));
        Assert.True((await _radio.Pair(VarrowId, 2)).Success);
        Assert.Equal([PinCommand.ProvidePin], _questions);
    }

    [Theory]
    [InlineData(Varrow2, ConnectionKinds.LowEnergy)]
    [InlineData(Brennic, ConnectionKinds.Classic)]
    public async Task A_computer_that_has_forgotten_its_pairing_is_paired_anew_once_the_diver_knows(uint serialNumber, int kind)
    {
        var id = new SimulatedComputers(_folder.Path).All.Single(computer => computer.SerialNumber == serialNumber).Id;
        AnswerPins();
        _folder.SetFaults(serialNumber, new { Pin = "0427" });
        await Connect(id, kind);

        // A link may fail by chance. The pairing is still good.
        _blueZ.RefuseOnce(id);
        await Connect(id, kind);
        Assert.Equal([PinCommand.ProvidePin], _questions);

        _blueZ.DemandPin(id, new("0427"));
        await Connect(id, kind);
        Assert.Equal([PinCommand.ProvidePin, PinCommand.PairAnew, PinCommand.ProvidePin], _questions);
    }

    [Fact]
    public async Task The_diver_is_asked_for_the_PIN_even_if_another_program_was_there_first()
    {
        _blueZ.HasOtherAgent = true;
        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        AnswerPins();
        var connection = await _radio.Connect(VarrowId, 2, default);
        Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
        Assert.Equal([PinCommand.ProvidePin], _questions);
    }

    [Theory]
    [InlineData("RequestAuthorization")]
    [InlineData("RequestConfirmation")]
    public async Task Nobody_pairs_with_this_machine_unasked(string question)
    {
        _radio.PinRequested += asked => _questions.Enqueue(asked.DeviceID);
        await _radio.Scan(2);
        Assert.False(await _blueZ.Intrude(PhoneId, question));

        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        var connection = _radio.Connect(VarrowId, 2, default);
        await Patience.Until(() => !_questions.IsEmpty);
        Assert.False(await _blueZ.Intrude(PhoneId, question));
        Assert.Equal([VarrowId], _questions);
        _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = "0427" });
        Assert.True((await connection).Result.Success);
        Assert.False(await _blueZ.Intrude(PhoneId, question));
    }

    /// <summary>A link at the edge of reach breaks off like that of a computer that has forgotten its pairing.</summary>
    [Theory]
    [InlineData(PlayedManner.Far)]
    [InlineData(PlayedManner.Refuses)]
    public async Task A_pairing_is_not_given_up_because_the_computer_is_far_or_refuses(PlayedManner manner)
    {
        AnswerPins();
        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        await Connect(VarrowId);
        _blueZ.Let(VarrowId, manner);
        for (var i = 0; i < 3; i++) Assert.Equal(LinkStatusCode.CONNECT_ERROR, (await _radio.Connect(VarrowId, 2, default).WaitAsync(Patience.Longest)).Result.ErrorCode);
        _blueZ.Let(VarrowId, PlayedManner.Usual);
        await Connect(VarrowId);
        Assert.Equal([PinCommand.ProvidePin], _questions);
    }

    /// <summary>However long the diver takes.</summary>
    [Theory]
    [InlineData(true, null)]
    [InlineData(false, 0.2)]
    public async Task A_computer_may_want_its_PIN_only_when_it_is_written_to_or_ask_for_it_by_itself(bool isForWriting, double? asksAfter)
    {
        _blueZ.DemandPin(VarrowId, new("0427") { IsForWriting = isForWriting, AsksAfter = asksAfter });
        var asked = new TaskCompletionSource();
        _radio.PinRequested += _ => asked.SetResult();
        var connection = await _radio.Connect(VarrowId, 2, default);
        var send = connection.Link!.SendAsync(Request);
        await asked.Task.WaitAsync(Patience.Longest);
        _clock.Advance(TimeSpan.FromMinutes(3));
        _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = "0427" });
        Assert.True((await send.WaitAsync(Patience.Longest)).Success);
        Assert.True((await connection.Link.ReadFrameAsync(600_000).WaitAsync(Patience.Longest)).Success);
        Assert.False(_blueZ.HasFallen);
    }

    /// <summary>BlueZ, and with it all Bluetooth of the machine, ends when an agent goes that still has a question.</summary>
    [Theory]
    [InlineData("the diver cancels", false)]
    [InlineData("the diver cancels", true)]
    [InlineData("the program ends", false)]
    [InlineData("the program ends", true)]
    public async Task Whoever_leaves_while_a_PIN_is_asked_for_leaves_no_question_open(string how, bool asksByItself)
    {
        _blueZ.Pace.Part = 1;
        if (asksByItself) _blueZ.DemandPin(VarrowId, new("0427") { AsksAfter = 0.2 });
        else _folder.SetFaults(Varrow2, new { Pin = "0427" });
        await using var application = new RunningConnector(_folder.Path, _bus.Address);
        var (asked, settled) = (new TaskCompletionSource(), new TaskCompletionSource());
        application.Daemon.PairingPinRequested += (_, _) => asked.SetResult();
        application.Daemon.PairingPinSettled += (_, _) => settled.TrySetResult();
        var connection = application.Daemon.Connect(VarrowId, ConnectionKinds.LowEnergy);
        await asked.Task.WaitAsync(Patience.Longest);
        if (how == "the diver cancels") application.Daemon.DropLink(VarrowId);
        else await application.Daemon.DisposeAsync();
        await connection.WaitAsync(Patience.Longest);
        await Patience.Until(() => !_blueZ.IsConnected(VarrowId));
        Assert.Equal(0, _blueZ.Unanswered);
        if (how == "the diver cancels") await settled.Task.WaitAsync(Patience.Longest);
    }

    [Fact]
    public async Task A_computer_without_a_PIN_is_paired_unasked_with_the_first_connection()
    {
        AnswerPins();
        _blueZ.DemandPin(VarrowId, new(""));
        await Connect(VarrowId);
        Assert.Equal(1, _blueZ.Connections);
        Assert.Empty(_questions);
        Assert.Contains(VarrowId, (await _radio.GetBondedDevices()).BondedDevices.Select(device => device.Id));
    }

    [Fact]
    public async Task A_number_to_type_on_the_computer_is_shown_until_it_is_paired()
    {
        var settled = new List<string>();
        PinCommand? shown = null;
        _radio.PinRequested += question => shown = question;
        _radio.PinSettled += settled.Add;
        _blueZ.DemandPin(VarrowId, new("0427") { Question = "DisplayPasskey" });
        var connection = _radio.Connect(VarrowId, 2, default);
        await Patience.Until(() => shown is not null);
        Assert.Equal((PinCommand.TypeOnDiveComputer, "000427", 0), (shown!.PairingKind, shown.Pin, settled.Count));
        _blueZ.Type(VarrowId);
        Assert.True((await connection).Result.Success);
        Assert.Equal([VarrowId], settled);
    }

    private async Task Connect(string id, int kind = ConnectionKinds.LowEnergy)
    {
        var connection = await _radio.Connect(id, kind, default).WaitAsync(Patience.Longest);
        Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
        await _radio.Disconnect(id);
    }

    private void AnswerPins() => _radio.PinRequested += question =>
    {
        _questions.Enqueue(question.PairingKind);
        _radio.AnswerPin(new() { DeviceID = question.DeviceID, Pin = "0427" });
    };
}
