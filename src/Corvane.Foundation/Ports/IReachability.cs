using System.Net.NetworkInformation;

namespace Corvane.Foundation;

/// <summary>Whether the machine has a network that could reach the internet.</summary>
public interface IReachability
{
    bool HasNetwork { get; }
}

/// <summary>Asks the system once, and then listens to its events: asking again and again would keep an idle window busy.</summary>
public sealed class MachineReachability : IReachability
{
    private readonly Lazy<bool> _atStart = new(IsNetworkAvailable);
    private bool? _changedTo;

    public MachineReachability() => NetworkChange.NetworkAvailabilityChanged += (_, e) => _changedTo = e.IsAvailable;

    public bool HasNetwork => _changedTo ?? _atStart.Value;

    /// <summary>True when the system cannot tell, since there may well be a network.</summary>
    private static bool IsNetworkAvailable()
    {
        try
        {
            return NetworkInterface.GetIsNetworkAvailable();
        }
        catch (NetworkInformationException)
        {
            return true;
        }
    }
}
