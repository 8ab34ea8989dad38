using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A Bluetooth service by which dive computers speak.</summary>
/// <param name="Protocol">The number that the application knows it by.</param>
/// <param name="UUID">As the application knows it. Others write it in small letters.</param>
/// <param name="Notifies">The characteristic whose notifications carry the computer's packets.</param>
/// <param name="Takes">The characteristic to which packets are written.</param>
internal sealed record DiveComputerService(int Protocol, string UUID, string Notifies, string Takes)
{
    /// <summary>Speaks as <see cref="Dccp1"/>, and has packets written there where the computer has both.</summary>
    public static readonly DiveComputerService Aobt = new(
        3, "9313B260-84D8-45D1-8CCB-BBB3B185AA28", "9313B261-84D8-45D1-8CCB-BBB3B185AA28", "9313B261-84D8-45D1-8CCB-BBB3B185AA28");

    public static readonly DiveComputerService Dccp2 = new(
        ConnectionProtocols.DCCP2, "1AA44039-1667-4B29-87CC-DFECAAF31D97", "CD5683D6-EB69-4012-9E5B-9083E419CEF2", "E8460ACD-E525-477D-BC50-C743E08D23F4");

    public static readonly DiveComputerService Dccp1 = new(
        ConnectionProtocols.DCCP1, "FE25C237-0ECE-443C-B0AA-E02033E7029D", "27B7570B-359E-45A3-91BB-CF7E70049BD2", "27B7570B-359E-45A3-91BB-CF7E70049BD2");

    /// <summary>In order of preference: the first that a dive computer has is used.</summary>
    public static readonly IReadOnlyList<DiveComputerService> All = [Aobt, Dccp2, Dccp1];

    /// <summary>The one by which the device is spoken with, and the one that is written to.</summary>
    /// <param name="services">The device's.</param>
    /// <param name="known">Those that can be spoken with.</param>
    public static (DiveComputerService Speaking, DiveComputerService Taking) Choose(IReadOnlyList<BluetoothService> services, IReadOnlyList<DiveComputerService> known)
    {
        // Every device has some. One that hangs doesn't tell them.
        if (services.Count == 0) throw new RadioException(DeviceResponseCodes.TIMED_OUT, "dc_bt/timeout_exceeded");
        var speaking = known.FirstOrDefault(service => service.IsAmong(services.Select(found => found.Uuid)))
            ?? throw new RadioException(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, "dc_bt/no_dive_computer");
        var taking = speaking == Aobt && Dccp1.IsAmong(services.Select(found => found.Uuid)) ? Dccp1 : speaking;
        return Has(speaking, speaking.Notifies) && Has(taking, taking.Takes)
            ? (speaking, taking)
            : throw new RadioException(LinkStatusCode.CONNECT_ERROR_NO_CHARACTERISTIC, "dc_bt/unable_to_connect_error");

        bool Has(DiveComputerService service, string characteristic)
            => services.First(found => service.IsAmong([found.Uuid])).Characteristics.Contains(characteristic, StringComparer.OrdinalIgnoreCase);
    }

    /// <summary>The one that tells what a dive computer is before it is connected: newer ones broadcast theirs only while they can be paired.</summary>
    public static DiveComputerService? GetBroadcast(IReadOnlyCollection<string> services)
        => Dccp2.IsAmong(services) ? Dccp2 : All.FirstOrDefault(service => service.IsAmong(services));

    public bool IsAmong(IEnumerable<string> services) => services.Contains(UUID, StringComparer.OrdinalIgnoreCase);
}
