/*
 * Prepares a newly connected dive computer for use by asking one question after another through
 * SendCommand. The device list comes first: Identify takes its answer from the connector's event
 * and sets CurrentDiveComputer, on which the later steps rely. Then come the AI check, the clock
 * and the OEM number, before the connection is announced as final. When the connection goes, the
 * questions still left fail at once, and SetUp ends without announcing anything.
 */
using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <content>What is settled with a dive computer before the diver can use it.</content>
public sealed partial class CommandManager
{
    /// <summary>
    /// Counts in either direction: a clock 300 seconds off is left alone, one 301 seconds off is
    /// set.
    /// </summary>
    private const int ToleratedSeconds = 300;

    /// <summary>These come by without being the diver's own.</summary>
    private static readonly string[] Strangers = ["BRAE", "NULO"];

    private async Task SetUp(OlderConnection connection)
    {
        // Why it has none to offer, the connector has told.
        if (await SendCommand(ConnectorCommand.DeviceList(ConnectorCommand.GATEWAY_DEVICE_ID)) is { Succeeded: false })
        {
            // Only while this connection is the current one, or a later one would be cut off.
            if (_connection == connection) await Disconnect();
            return;
        }

        var computer = CurrentDiveComputer;
        var air = await SendCommand(ConnectorCommand.CheckIfAiNeedsToBeEnabled(computer.Id));
        computer.AINeedsToBeEnabled = air.Succeeded && air.Response.Contains("5a", StringComparison.OrdinalIgnoreCase);
        if (Settings.AutoUpdateTimeEnabled) await AutoUpdateTime(computer);
        computer.Oem = await GetOemAsync();
        // The steps above don't stop at a failure, so a connection lost in any of them is noticed
        // here.
        if (_connection != connection) return;
        OnConnectionFinalized.Raise(computer);
        MachinePorts.Usage.RegisterBluetoothEvent(BluetoothEvents.BT_Connected, computer.ToCachedLinkedDevice().ForUsage, customValue: -1, isOlder: true);
        // Comes last because it doesn't return until a read fails.
        if (computer.BluetoothProtocol != DiveComputer.BTLE_PROTOCOL_NAME && computer.RequiresKeepAlive()) await KeepAlive(connection);
    }

    private void Identify(DiveComputer computer)
    {
        CurrentDiveComputer = computer;
        // Ends the wait in SetUp; the computer is set before, as SetUp reads it next.
        if (_asked is { Command: ConnectorCommand.CommandType.DEVICELIST }) _answer.TrySetResult(new(_asked, true, ""));
        if (!Strangers.Any(name => computer.Description.Contains(name, StringComparison.Ordinal))) PairedDiveComputers.AddOrUpdate(computer);
    }

    /// <summary>A read now and then, as long as nothing else is asked. One that fails is the last.</summary>
    private async Task KeepAlive(OlderConnection connection)
    {
        var isAlive = true;
        while (isAlive)
        {
            // A cancelled delay doesn't throw; the read below then fails and ends the loop.
            await MachinePorts.MainLoop.Delay(KEEP_ALIVE_TIME, connection.End).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
            // Takes its turn without InTurn, so _running stays as it is and a link lost while idle
            // brings the diver no error message.
            isAlive = (await _turns.Take(() => Ask(connection, ConnectorCommand.ReadSerialNumber(ConnectorCommand.GATEWAY_DEVICE_ID)))).Succeeded;
        }
    }

    /// <summary>Some know the time zones, but not all of them; the others count in local time. What one refuses stays as it was.</summary>
    private async Task AutoUpdateTime(DiveComputer computer)
    {
        var now = MachinePorts.Clock.GetLocalNow();
        var knowsZone = computer.SoftwareVersion == "v06" ? HessikSupportedTimezone.IsThisTimeZoneSupportedv6(now.Offset) : HessikSupportedTimezone.IsThisTimeZoneSupportedv7(now.Offset);
        if (computer.IsUpdateUTCSupported() && knowsZone)
        {
            // Taken from the same moment as the time and offset sent below, so that the three
            // agree.
            var isSummer = MachinePorts.Clock.LocalTimeZone.IsDaylightSavingTime(now);
            await SendCommand(ConnectorCommand.SetUniversalTimeCoordinated(now.UtcDateTime, ConnectorCommand.GATEWAY_DEVICE_ID));
            await SendCommand(ConnectorCommand.SetTimeZone(HessikSupportedTimezone.GetStandardOffset(now.Offset, isSummer), ConnectorCommand.GATEWAY_DEVICE_ID));
            await SendCommand(ConnectorCommand.SetDaylightSavings(isSummer, ConnectorCommand.GATEWAY_DEVICE_ID));
        }
        else if (computer.IsAutoUpdateTimeSupported() || computer.IsUpdateUTCSupported())
        {
            // Also reached by those that know UTC but not this zone. The time is read anew, since
            // asking has taken a while.
            if (await IsClockWrong()) await SendSystemTimestampToWdbi(MachinePorts.Clock.GetLocalNow().DateTime);
        }
    }

    private async Task<bool> IsClockWrong()
    {
        var reply = await SendCommand(ConnectorCommand.ReadTime(ConnectorCommand.GATEWAY_DEVICE_ID));
        // A failed question has an empty response too; without a reading the clock is left alone.
        if (reply.Response.Length == 0) return false;
        // The reply is hexadecimal: 01-2C would be 300 seconds.
        if (long.TryParse(DcMessageParser.RemoveAllDashesAndBlankSpace(reply.Response), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var seconds))
            return Math.Abs(MachinePorts.Clock.GetLocalNow().DateTime.ToLocalUnixTimeStamp() - seconds) > ToleratedSeconds;
        LogManager.Trace($"The dive computer tells no time: {reply.Response}", LogManager.LOGLEVEL.ERROR);
        return false;
    }

    /// <summary>0 for a dive computer that tells none.</summary>
    private async Task<ushort> GetOemAsync()
    {
        var reply = await SendCommand(ConnectorCommand.ReadOemCommand(ConnectorCommand.GATEWAY_DEVICE_ID));
        var isNumber = ushort.TryParse(DcMessageParser.RemoveAllDashesAndBlankSpace(reply.Response), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var oem);
        if (!isNumber) LogManager.Trace($"The dive computer tells no OEM number: {reply.Response}", LogManager.LOGLEVEL.WARNING);
        // TryParse leaves 0 when the reply is empty, unreadable or above FFFF.
        return oem;
    }
}
