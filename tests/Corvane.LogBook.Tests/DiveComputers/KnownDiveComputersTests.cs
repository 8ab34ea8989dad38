/*
 * Checks how a dive computer is stored, recognised again and forgotten, and what its agent keeps
 * across lost links, changed accounts and a locked database. A PlayedCommunicator stands for the
 * computer: a test scripts its answers and refusals, connects it through the diver, and ends the
 * link with HangUp. Results are read from the agents, from the cached list and straight from the
 * tables, so memory and database are checked against each other. Work that was queued goes on only
 * while the diver's loop is pumped, which is why a pump stands between most actions and their
 * assertions.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class KnownDiveComputersTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();

    private DCAgentController Agents => _diver.Module.Agents;

    /// <summary>
    /// The cached computers as hexadecimal serial number and id, in the order of the cache. Number
    /// 42 connected by AA reads "2A@AA", a computer that has lost its id reads "1@", and an empty
    /// cache gives an empty text.
    /// </summary>
    private string Stored => string.Join(' ', _diver.Module.Computers.GetCachedLinkedDevices().Select(computer => $"{computer.SerialNumber:X}@{computer.DeviceID}"));

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void A_new_dive_computer_is_stored_as_it_says_and_with_the_usual_switches()
    {
        // Has to be set before the computer connects, because its first settings take AutoDownload
        // from here.
        Settings.DiveComputerAutoDownloadDefault = 1;
        // The serial number is told in hexadecimal: 2A is the 42 in the row and in the JSON below.
        var computer = PlayedCommunicator.Create("0000002A");
        computer.Answer("GetModelNumberAsciiAsync", "15302-01");
        computer.Answer("GetCurrentFirmwareVersionStringAsync", "v92 Loopbus");
        computer.Answer("GetCurrentFirmwareLanguageAsync", 6);
        // A refused OEM doesn't keep the computer from being stored: the JSON then has 0 for it.
        computer.Refuse<int>("GetOemAsync", 10);
        _diver.Connect(computer);

        var row = Assert.Single(_diver.Database.Query<StoredDiveComputer>("select * from StoredDiveComputer"));
        Assert.Equal((42, 1u), (row.SerialNumber, row.Version));
        // "v92 Loopbus" is taken apart into version 92 and type Loopbus, and language 6 is stored
        // as German. A pattern is used because LastSeen changes with each run.
        Assert.Matches(
            """^\{"DeviceID":"AA","DataVersion":2,"BroadcastName":"Lorrin","DeviceName":"Lorrin TX","FWID":"02-0A","LastSeen":"[^"]+","FirmwareVersion":92,"FirmwareLanguage":"German","SerialNumber":42,"ConnectionType":2,"OEM":0,"FirmwareType":"Loopbus","ModelNumberAscii":"15302-01"\}$""",
            row.JsonData);
        // Compared as whole text, so a renamed, added or reordered property fails here too.
        Assert.Equal(
            """{"CustomerComputerName":null,"StartupText":"","AutoConnect":1,"AutoDownload":1,"BackgroundDownloadEnabled":0}""",
            Assert.Single(_diver.Database.Query<CustomDiveComputer>("select * from CustomDiveComputer")).JsonData);
    }

    [Theory]
    [InlineData("GetCurrentFirmwareLanguageAsync")]
    [InlineData("GetCurrentFirmwareVersionStringAsync")]
    public void One_that_does_not_tell_its_firmware_is_neither_stored_nor_left_connected(string command)
    {
        var computer = PlayedCommunicator.Create();
        // The language is answered with a number and the version with a text, so only the first
        // refusal needs the type argument.
        if (command.Contains("Language", StringComparison.Ordinal)) computer.Refuse<int>(command, 34);
        else computer.Refuse(command, 34);
        // The link itself comes up. The attempt fails afterwards, when the computer refuses one of
        // the questions about its firmware.
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, computer);
        ConnectToDiveComputerResult? failure = null;
        _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy, onFail: result => failure = result);
        _diver.Loop.PumpUntil(() => failure is not null);
        // The computer's own error code reaches the caller unchanged.
        Assert.Equal((34, "", false), (failure!.ErrorCode, Stored, _diver.Module.Connections.IsADeviceConnected));
        // The last thing said to the computer is the farewell, so the link is closed properly and
        // not just dropped.
        Assert.Equal("SendGracefulDisconnectAsync", computer.Received[^1]);
    }

    [Fact]
    public void A_known_one_is_stored_again_before_anything_else_is_said_to_it_and_keeps_its_settings()
    {
        var computer = PlayedCommunicator.Create("2A");
        // An empty manifest lets the download of the list succeed without any dives to fetch.
        computer.Answer("GetManifestAsync", Array.Empty<byte>());
        var agent = _diver.Connect(computer);
        agent.CustomDiveComputer.CustomerComputerName = "Old faithful";
        _diver.Loop.PumpUntil(_diver.Module.Settings.AddOrUpdate(agent.Session, agent.SerialNumber, agent.CustomDiveComputer));
        computer.HangUp();
        _diver.Loop.PumpAll();
        Assert.Equal((false, DiveComputerState.NotDetected), (agent.IsConnected, agent.BluetoothObserver.GetDetectionState()));

        // The handler is added after the first connection, so the list holds only the commands of
        // the second one.
        var commands = new List<string>();
        agent.DCCommandQ.OnStartCommand += command => commands.Add(command.SubjectId);
        // A changed version shows that the computer is really stored again: 99 can reach the
        // cached device only through the second connection.
        computer.Answer("GetCurrentFirmwareVersionStringAsync", "v99 Loopbus");
        Assert.Same(agent, _diver.Connect(computer));
        // STORE_DC comes first, ahead of the configuration and the manifest. A new command in the
        // connection sequence has to be added here at its place.
        Assert.Equal(["STORE_DC", "DC_CONFIG", "FINALIZE_CONNECTION", "DOWNLOAD_DIVE_COMPUTER_MANIFEST"], commands);
        Assert.Equal((99, "Old faithful", "Old faithful"), (agent.CachedLinkedDevice.FirmwareVersion, agent.CustomOrDefaultName, _diver.Known.GetName("2A")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void After_a_missed_answer_a_download_connects_anew_and_a_dialog_comes_only_where_the_diver_asked(bool isAutomatic)
    {
        var computer = PlayedCommunicator.Create("2A");
        computer.Answer("GetManifestAsync", Array.Empty<byte>());
        var agent = _diver.Connect(computer);
        computer.HangUp();
        _diver.Loop.PumpAll();
        // A function instead of a fixed answer, so that the time-out arrives a frame later and not
        // within the call.
        computer.Answers["GetCurrentFirmwareVersionStringAsync"] = Miss;
        _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy, isAutomatic: isAutomatic);
        // The failure alone is not enough: the commands behind it must have run out as well before
        // the state is looked at.
        _diver.Loop.PumpUntil(() => agent.ConnectionRelay.LastFailure is not null && !agent.DCCommandQ.IsOngoing());
        var offer = new DiveComputerOffer(agent);
        // The link still stands after the missed answer, so the agent counts as connected, and the
        // offer to download says that a new connection is needed first.
        Assert.Equal((true, true, true), (agent.IsConnected, offer.CanDownload, offer.NeedsNewConnection));
        // An attempt that the diver started ends in one alert, an automatic one in none.
        Assert.Equal(isAutomatic ? 0 : 1, _diver.Ports.Alerts.Count);

        async Task<DeviceResponse<string>> Miss()
        {
            await _diver.Loop.NextFrame();
            return new() { ErrorCode = DeviceResponseCodes.TIMED_OUT };
        }
    }

    /// <summary>
    /// Computer 1 connects by AA, then computer 2 by the same AA, which takes the id away from 1.
    /// Computer 1 comes back by BB, and both have an id again.
    /// </summary>
    [Fact]
    public void An_id_belongs_to_the_computer_that_was_connected_by_it_last()
    {
        var first = PlayedCommunicator.Create("1");
        var agent = _diver.Connect(first);
        first.HangUp();
        var other = PlayedCommunicator.Create("2");
        var otherAgent = _diver.Connect(other);
        Assert.NotSame(agent, otherAgent);
        // The agent of computer 1 stays in the list, but its id is emptied in the cache as well as
        // in the agent.
        Assert.Equal(("1@ 2@AA", ""), (Stored, agent.DeviceId));
        // The table holds no row for computer 1 any more, so AA leads to one computer only.
        Assert.Equal([2], _diver.Database.QueryValues<long>("select SerialNumber from IdToDiveComputer"));
        other.HangUp();

        // It doesn't tell its number this time, and is known by its id.
        other.Refuse("GetSerialNumberAsync", 10);
        // With the serial number refused, AA is all there is to go by, and it has to lead to
        // computer 2 and not to its former owner.
        Assert.Same(otherAgent, _diver.Connect(other));
        other.HangUp();
        Assert.Same(agent, _diver.Connect(first, "BB"));
        Assert.Equal("1@BB 2@AA", Stored);
        Assert.Equal(["BB", "AA"], _diver.Database.QueryValues<string>("select DiveComputerConnectionId from IdToDiveComputer order by SerialNumber"));
    }

    [Fact]
    public void A_forgotten_one_is_gone_with_its_settings()
    {
        var computer = PlayedCommunicator.Create("2A");
        _diver.Connect(computer);
        computer.HangUp();
        // Removal goes by the serial number as a plain number: 42 is the 2A from above.
        _diver.Loop.PumpUntil(_diver.Module.Computers.RemoveDiveComputer(_diver.Session, 42));
        Assert.Equal((0, ""), (Agents.AgentCount, Stored));
        // Each of the three tables has its own row for the computer. One left behind in
        // CustomDiveComputer, for instance, would give the old settings to the same computer when
        // it is added again.
        foreach (var table in new[] { "StoredDiveComputer", "IdToDiveComputer", "CustomDiveComputer" })
            Assert.Equal(0, _diver.Database.QueryValues<int>($"select count(*) from {table}")[0]);
    }

    [Fact]
    public void A_log_book_that_is_read_again_or_added_to_keeps_the_agents()
    {
        var agent = _diver.Connect(PlayedCommunicator.Create("1"));
        // The agent holds the live connection, so reading the log book again must not put a new
        // object in its place.
        _diver.Loop.PumpUntil(_diver.Cache.RebuildCacheAsync());
        Assert.Equal([agent], Agents.GetAgentList());

        // Written past the cache, as an import would do it. Row 3 can't be read as JSON and is
        // passed over, without keeping row 2 from being taken in.
        _diver.Database.Execute("""insert into StoredDiveComputer values (2, 1, '{"SerialNumber":2,"DeviceName":"Talvin"}'), (3, 1, 'not JSON')""");
        _diver.Loop.PumpUntil(_diver.Known.TakeInImported());
        Assert.Equal(["Lorrin", "Talvin"], Agents.GetAgentList().Select(agent => agent.CustomOrDefaultName));
        // The agent that was there before is still the same object, and still the first.
        Assert.Same(agent, Agents.GetAgentList()[0]);
    }

    [Fact]
    public void One_that_comes_while_another_program_holds_the_log_book_is_not_taken_for_a_new_one()
    {
        var computer = PlayedCommunicator.Create("2A");
        var agent = _diver.Connect(computer);
        _diver.Loop.PumpUntil(_diver.Module.Settings.AddOrUpdate(_diver.Session, 42, new() { CustomerComputerName = "Old faithful" }));
        computer.HangUp();
        _diver.Loop.PumpAll();
        // With the agents cleared, the computer can be recognised only from the database, which is
        // about to be locked.
        Agents.DCAgentClear();
        var path = _diver.Database.DatabasePath;
        // Pooling is off so that disposing the connection really closes it. That rolls back the
        // open transaction and frees the log book.
        using (var program = new SqliteConnection($"Data Source={path};Pooling=False"))
        {
            program.Open();
            using var command = program.CreateCommand();
            command.CommandText = "BEGIN EXCLUSIVE";
            command.ExecuteNonQuery();
            // The same path is opened again under the lock, so nothing can be read from it, and
            // the name is unknown for the moment.
            _diver.Rooms.Database.ChangePath(path);
            Assert.Null(_diver.Known.GetName("2A"));

            var asked = computer.Received.Count;
            _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
            // Waits until the computer has been spoken to, so that the connection is under way
            // while the lock still holds.
            _diver.Loop.PumpUntil(() => computer.Received.Count > asked);
            _diver.Loop.PumpAll();
        }

        // Once the lock is gone, the connection completes and the computer has its old name, where
        // a computer taken for new would have none.
        _diver.Loop.PumpUntil(() => Agents.GetBySerialNumber(42) is { IsConnected: true });
        Assert.Equal(("Old faithful", "Old faithful"), (Agents.GetBySerialNumber(42)!.CustomOrDefaultName, _diver.Known.GetName("2A")));
    }

    [Fact]
    public void Another_account_gains_nothing_from_a_computer_that_is_still_connected()
    {
        var computer = PlayedCommunicator.Create("1");
        var agent = _diver.Connect(computer);
        // The upload runs until this is completed, so the account is changed in the middle of it.
        var firmware = new TaskCompletionSource();
        agent.DCCommandQ.AddToQueue(CommandEvent.UPLOAD_FIRMWARE, () => firmware.Task);
        _diver.OpenAccount("tomasz");

        // It gets all of its firmware first, and who quits is asked.
        Assert.DoesNotContain("SendGracefulDisconnectAsync", computer.Received);
        Assert.True(_diver.Module.IsSendingFile);
        // The new account sees neither agent nor stored computer, although the link is still up.
        Assert.Equal((0, ""), (Agents.AgentCount, Stored));
        // The agent still holds the session of the account that was left. Writing with it is
        // cancelled, so the settings can't end up in the log book of the new account.
        Assert.Throws<OperationCanceledException>(() => _diver.Loop.PumpUntil(_diver.Module.Settings.AddOrUpdate(agent.Session, 1, agent.CustomDiveComputer)));
        firmware.SetResult();
        _diver.Loop.PumpAll();
        Assert.Contains("SendGracefulDisconnectAsync", computer.Received);
        Assert.False(_diver.Module.IsSendingFile);
        // Adds up both tables of the account that is now open, after the late disconnect has run
        // as well.
        Assert.Equal(0, _diver.Database.QueryValues<int>("select (select count(*) from StoredDiveComputer) + (select count(*) from CustomDiveComputer)")[0]);

        // Back in the first account, the computer is there with its number and id.
        _diver.OpenAccount("ines");
        Assert.Equal((1, "1@AA"), (Agents.AgentCount, Stored));
    }

    [Fact]
    public void When_an_account_cannot_be_closed_its_agents_go_on_in_the_new_session()
    {
        var agent = _diver.Connect(PlayedCommunicator.Create("1"));
        var (former, ran) = (agent.Session, 0);
        var running = new TaskCompletionSource();
        agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => running.Task);
        // This one waits behind the running command. It must be dropped with the former session,
        // so the counter has to stay at 0.
        agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => ran++);
        agent.DownloadsManagement.Add("1700000000", isDiagnostic: false);

        // An edit that cannot be written keeps the log book open.
        var dive = _diver.Loop.PumpUntil(_diver.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log", DiveOrigin.DiveComputer));
        _diver.Cache.UpdateDiveLogDetails(_diver.Cache.GetDiveLog(dive)!.DiveLogDetails);
        // The edit is still waiting to be written. Without its table the write fails, and so does
        // the closing of the account.
        _diver.Database.DropTable<dive_details>();
        Assert.Throws<SqliteException>(() => _diver.Loop.PumpUntil(_diver.Profile.CloseAsync()));

        // The agent is not replaced but moved into the session that was opened after the failure,
        // and its link stays up.
        Assert.NotSame(former, agent.Session);
        Assert.Equal(_diver.Session, agent.Session);
        Assert.True(agent.IsConnected);
        running.SetResult();
        _diver.Loop.PumpAll();
        // The running command was allowed to end. The waiting one never ran, and the dive has left
        // the download queue.
        Assert.Equal((0, false), (ran, agent.DownloadsManagement.IsInEitherQueue("1700000000")));
        // The table is put back before the test ends, so that the edit has a place to go to again.
        _diver.Database.CreateTable<dive_details>();
    }

    /// <summary>
    /// Only a low energy computer gets both switches turned on. For the other two kinds they stay
    /// at 0, even though the default for downloads is 1.
    /// </summary>
    [Theory]
    [InlineData(ConnectionKinds.LowEnergy, 1, 1)]
    [InlineData(ConnectionKinds.DualMode, 0, 0)]
    [InlineData(ConnectionKinds.Classic, 0, 0)]
    public void Settings_of_earlier_versions_get_their_switches_by_the_kind_of_computer(int kind, int autoConnect, int autoDownload)
    {
        Settings.DiveComputerAutoDownloadDefault = 1;
        _diver.Database.Execute("insert into StoredDiveComputer values (1, 1, ?)", $$"""{"SerialNumber":1,"ConnectionType":{{kind}}}""");
        // Both rows are of version 1, but only number 1 has a stored computer that tells its kind.
        _diver.Database.Execute("""insert into CustomDiveComputer values (1, 1, '', '{"CustomerComputerName":"Mine","AutoConnect":0,"AutoDownload":0}'), (2, 1, '', '{}')""");
        // Leaving the account and coming back makes the log book be read anew, with the rows
        // written above.
        _diver.OpenAccount("tomasz");
        _diver.OpenAccount("ines");
        // The conversion is written back after the account is opened, so the test waits for
        // version 2 to appear in the table.
        _diver.Loop.PumpUntil(() => _diver.Database.QueryValues<int>("select Version from CustomDiveComputer where SerialNumber = 1")[0] == 2);

        var settings = Assert.Single(Agents.GetAgentList()).CustomDiveComputer;
        Assert.Equal(("Mine", autoConnect, autoDownload), (settings.CustomerComputerName, settings.AutoConnect, settings.AutoDownload));
        // Without a stored computer the kind is unknown, so row 2 keeps version 1.
        Assert.Equal(1, _diver.Database.QueryValues<int>("select Version from CustomDiveComputer where SerialNumber = 2")[0]);
    }

    /// <summary>
    /// The id contains a quote and brackets that would end the argument early if they were put in
    /// as they are. The quote is escaped twice, once for the text within the query and once for the
    /// JSON around it, which makes three backslashes before it. The given function notes the
    /// request and returns a ready answer, so nothing is sent.
    /// </summary>
    [Fact]
    public async Task The_clouds_list_is_asked_for_with_the_id_as_a_text()
    {
        var asked = "";
        var online = await OnlineStoredDiveComputer.AppSyncGetStoredDiveComputers("""a"){x}""", new ServiceCredentials("ines", null, "", null), (request, _) =>
        {
            asked = request;
            return Task.FromResult("""{"data":{"getOnlineStoredDiveComputer":{"id":"7"}}}""");
        });
        Assert.Equal(("""{"query":"query getOnlineStoredDiveComputer{ getStoredDiveComputerCache(id :\"a\\\"){x}\" ){id } }"}""", "7"), (asked, online?.id));
    }
}
