using System.Globalization;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <content>Its pairing, which either side may forget.</content>
internal sealed partial class PlayedDevice
{
    private PinDemand? _demand;

    /// <summary>How it was paired last.</summary>
    private PinDemand? _former;

    /// <summary>The pairing that is under way. Whoever needs one waits for it.</summary>
    private Task? _pairing;

    /// <summary>The diver has typed on the dive computer what this side shows.</summary>
    private TaskCompletionSource _typed = new();

    /// <summary>Whether BlueZ has the key of a pairing, which the device may have forgotten.</summary>
    public bool IsBonded { get; private set; } = computers.Find(address)?.IsPaired ?? false;

    private bool HasForgotten => IsBonded && Wanted is not null;

    /// <summary>The pairing that the device wants now.</summary>
    private PinDemand? Wanted => _demand is { IsForWriting: true } or { AsksAfter: not null } ? _demand
        : _computer?.Pin is { } pin ? new(pin) { Question = _demand?.Question ?? (_computer.ComparesPin ? "RequestConfirmation" : "RequestPasskey") }
        : null;

    public void Bond()
    {
        (IsBonded, _former, _demand) = (true, Wanted, null);
        _computer?.Pair();
        objects.Set(Path, BlueZObject.Device, ("Paired", true));
    }

    public void LoseBond()
    {
        IsBonded = false;
        Drop();
        Forget();
    }

    /// <summary>The dive computer has forgotten its pairing, and wants the same again.</summary>
    public void LosePairing() => Demand(_former ?? new(""));

    /// <summary>The dive computer has forgotten all pairings, and wants a new one.</summary>
    public void Demand(PinDemand demand)
    {
        (_demand, _typed) = (demand, new(TaskCreationOptions.RunContinuationsAsynchronously));
        if (Wanted != demand) _computer!.DemandPin(demand.Pin, demand.Question == "RequestConfirmation");
    }

    public void Type() => _typed.TrySetResult();

    /// <summary>Connects the device and pairs it.</summary>
    /// <param name="caller">Whose agent is asked.</param>
    public async Task Pair(string caller)
    {
        // BlueZ now wants the keys of classic Bluetooth, too.
        if (IsBonded) throw new DBusErrorReplyException("org.bluez.Error.ConnectionAttemptFailed", "Page Timeout");
        if (_computer?.ConnectionKind == ConnectionKinds.Classic) await ReachOut();
        else await Connect();
        await (_pairing = Exchange(caller));
    }

    /// <summary>The device wants what it is asked for to be encrypted.</summary>
    private async Task Unlock()
    {
        try
        {
            await (_pairing is { IsCompleted: false } ? _pairing : _pairing = Exchange(caller: null));
        }
        catch (DBusErrorReplyException)
        {
            throw LinkLost();
        }
    }

    private async Task AskByItself(double seconds)
    {
        if (await Task.WhenAny(_end.Task, Task.Delay(TimeSpan.FromSeconds(seconds))) != _end.Task && Wanted is not null)
            await Unlock().ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    /// <summary>Makes the keys of a pairing. When that fails, the link drops.</summary>
    /// <param name="caller">None when no program has asked for it.</param>
    private async Task Exchange(string? caller)
    {
        try
        {
            if (Wanted is { Pin.Length: > 0 } demand) await Check(demand, caller);
            else if (caller is null) await agents.Ask(null, Path, "RequestAuthorization", number: null, _end.Task);
        }
        catch (DBusErrorReplyException)
        {
            await pace.Pause(0.15);
            Drop();
            throw new DBusErrorReplyException("org.bluez.Error.AuthenticationFailed", "Authentication Failed");
        }

        Bond();
    }

    private async Task Check(PinDemand demand, string? caller)
    {
        var number = uint.Parse(demand.Pin, CultureInfo.InvariantCulture);
        var answer = await agents.Ask(caller, Path, demand.Question, demand.Question == "RequestPasskey" ? null : number, _end.Task);
        var isTyped = demand.Question != "DisplayPasskey" || await Task.WhenAny(_typed.Task, _end.Task, Task.Delay(pace.TimeToAnswer)) == _typed.Task;
        if (answer != number || !isTyped) throw new DBusErrorReplyException("org.bluez.Error.AuthenticationFailed", "Authentication Failed");
    }
}
