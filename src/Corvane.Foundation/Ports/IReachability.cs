using System.Net.NetworkInformation;

namespace Corvane.Foundation;

/// <summary>Whether the machine has a network that could reach the internet.</summary>
public interface IReachability
{
    bool HasNetwork { get; }
}

public sealed class MachineReachability : IReachability
{
    public bool HasNetwork
    {
        get
        {
            try
            {
                return NetworkInterface.GetIsNetworkAvailable();
            }
            catch (NetworkInformationException)
            {
                // The system won't tell; whoever tries to connect will find out.
                return true;
            }
        }
    }
}
