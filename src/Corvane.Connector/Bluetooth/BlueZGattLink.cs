/*
 * Offers the services of a connected Low Energy device by UUID, and translates each call into one
 * on BlueZ's object paths. Services and characteristics are looked up in the bus's current objects
 * each time, so nothing is cached here. Notifications come in through Hear as changes of Value and
 * go out through Notified. Subscribe returns false when the device has to be paired first, while
 * Write reports its failures as a status code.
 */
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>A Low Energy device that BlueZ has connected, with the longest MTU that both know.</summary>
internal sealed class BlueZGattLink(BlueZBus bus, BlueZDevice device, BlueZHold hold) : BlueZLink(bus, device, hold), IGattLink
{
    /// <summary>The end of BlueZ's message when the device has gone, as it does when it isn't paired.</summary>
    private const string LinkLost = "ATT error: 0x0e";

    /// <summary>
    /// Gives the characteristic's UUID in lower case and the new value. It is raised on the thread
    /// that reads the bus, so a slow handler holds up everything else that BlueZ tells.
    /// </summary>
    public event Action<string, byte[]>? Notified;

    /// <summary>
    /// A characteristic without an MTU counts as 0, so 0 and 247 give 247. The appended smallest
    /// MTU is the lower bound, and keeps Max from failing when there are no characteristics.
    /// </summary>
    public int Mtu => Device.Characteristics.Select(found => found.Get("MTU", VariantValueType.UInt16)?.GetUInt16() ?? 0).Append((ushort)IGattLink.SmallestMtu).Max();

    public bool NegotiatesMtu => false;

    /// <summary>
    /// Nothing is asked of BlueZ: the wish is ignored, and the answer is the MTU as it is now.
    /// </summary>
    public Task<int> RequestMtu(int mtu) => Task.FromResult(Mtu);

    public Task<bool> RequestPriority(LEPriority priority) => Task.FromResult(false);

    public async Task<IReadOnlyList<BluetoothService>> DiscoverServices(CancellationToken cancellation)
    {
        // Has no time limit of its own; only the services, the end of the link or the cancellation
        // ends the wait.
        if (!await Device.Resolve(cancellation).ConfigureAwait(false)) throw new RadioException(ConnectionStatusCodes.STATUS_GATTERROR, "dc_bt/unable_to_connect_error");
        return
        [
            .. from service in Device.OwnServices
               select new BluetoothService(GetUuid(service), [.. Device.Characteristics.Where(found => found.GetPath("Service") == service.Path).Select(GetUuid)]),
        ];
    }

    /// <summary>Where the device wants to be paired for it, BlueZ does that by itself.</summary>
    public Task<bool> Subscribe(string service, string characteristic, CancellationToken cancellation) => Keep(async () =>
    {
        try
        {
            // False leaves the search resting, so that it doesn't disturb the pairing that comes
            // next. Only a working subscription lets it go on.
            var isSubscribed = await StartNotify(Find(service, characteristic).Path, cancellation).ConfigureAwait(false);
            // Otherwise it is paired now.
            if (isSubscribed) await Hold.GoOn().ConfigureAwait(false);
            return isSubscribed;
        }
        catch (DBusExceptionBase ex)
        {
            // Only D-Bus failures are translated. A RadioException from Find or StartNotify
            // already says what is wrong and passes unchanged.
            throw BlueZBus.Explain(ex);
        }
    });

    public async Task<int> Write(string service, string characteristic, byte[] piece)
    {
        try
        {
            // A missing characteristic throws here, inside the try, so it too ends as a status
            // code.
            var taking = Find(service, characteristic);
            VariantValue type = taking.GetTexts("Flags").Contains("write") ? "request" : "command";
            await Bus.Call(taking.Path, BlueZObject.Characteristic, "WriteValue", "aya{sv}", (ref MessageWriter writer) =>
            {
                writer.WriteArray(piece);
                writer.WriteDictionary([new("type", type)]);
            }).ConfigureAwait(false);
            return 0;
        }
        catch (Exception ex) when (ex is DBusExceptionBase or RadioException)
        {
            LogManager.Trace($"A piece of {piece.Length} bytes was not written: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return ConnectionStatusCodes.STATUS_GATTERROR;
        }
    }

    protected override void Hear(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news)
    {
        // The slash keeps a device whose path ends in "1" from taking the characteristics of one
        // that ends in "10". Such changes don't reach the base class, even those without a Value.
        if (changed.Interface == BlueZObject.Characteristic && changed.Path.StartsWith(Device.Path + "/", StringComparison.Ordinal))
        {
            if (news.TryGetValue("Value", out var value)) Notified.Raise(GetUuid(changed), value.GetArray<byte>());
        }
        else
        {
            base.Hear(changed, news);
        }
    }

    private static string GetUuid(BlueZObject found) => found.GetText("UUID")!.ToLowerInvariant();

    /// <summary>
    /// True when subscribed, false when the caller should pair the device and try again. A link
    /// lost although the device is paired is no sign of missing pairing, so that failure passes
    /// through.
    /// </summary>
    private async Task<bool> StartNotify(string characteristic, CancellationToken cancellation)
    {
        try
        {
            await Bus.Call(characteristic, BlueZObject.Characteristic, "StartNotify").WaitAsync(cancellation).ConfigureAwait(false);
            return true;
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName is "org.bluez.Error.NotPermitted" or "org.bluez.Error.NotAuthorized")
        {
            return false;
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorMessage.EndsWith(LinkLost, StringComparison.Ordinal) && !Device.IsPaired)
        {
            // Once the diver was asked, a lost link means that the pairing came to nothing, and
            // asking again would not help. Otherwise the link is made anew, so that the pairing
            // can start from here.
            if (Device.WasAskedAbout) throw BlueZDevice.NotPaired();
            // BlueZ has asked another program's agent, and got no PIN. When this program pairs the device, it asks here.
            await Device.HangUp().ConfigureAwait(false);
            await Device.Connect(cancellation).ConfigureAwait(false);
            return false;
        }
    }

    private BlueZObject Find(string service, string characteristic)
    {
        // The service's path narrows the search, as two services may have characteristics with the
        // same UUID. For an unknown service it is null, which matches no characteristic that names
        // its service.
        var place = Device.OwnServices.FirstOrDefault(found => GetUuid(found).Equals(service, StringComparison.OrdinalIgnoreCase))?.Path;
        return Device.Characteristics.FirstOrDefault(found => found.GetPath("Service") == place && GetUuid(found).Equals(characteristic, StringComparison.OrdinalIgnoreCase))
            ?? throw new RadioException(LinkStatusCode.CONNECT_ERROR_NO_CHARACTERISTIC, "dc_bt/unable_to_connect_error");
    }
}
