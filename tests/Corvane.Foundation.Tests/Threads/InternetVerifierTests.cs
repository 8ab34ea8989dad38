/*
 * Checks how the static InternetVerifier combines the state of the network with that of the cloud
 * and tells its listeners. Network is a switch the tests flip, and a simulated clock lets the
 * periodic check take its turns. The constructor swaps the reachability port and subscribes, and
 * Dispose undoes both, because the verifier and its events are shared by the whole process.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class InternetVerifierTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly Network _network = new();
    private readonly IReachability _former = MachinePorts.Reachability;
    private readonly List<string> _heard = [];

    public InternetVerifierTests()
    {
        MachinePorts.Reachability = _network;
        // Put offline before subscribing, so that this reset is not recorded in _heard.
        InternetVerifier.SetOnline(false);
        InternetVerifier.OnAvailabilityChange += HearAvailability;
        InternetVerifier.OnRechabilityChange += HearReachability;
    }

    public void Dispose()
    {
        InternetVerifier.OnAvailabilityChange -= HearAvailability;
        InternetVerifier.OnRechabilityChange -= HearReachability;
        MachinePorts.Reachability = _former;
        _loop.Dispose();
    }

    [Fact]
    public void Changes_of_network_and_cloud_together_are_told_once_however_often_the_check_is_started()
    {
        InternetVerifier.StartReachableRoutine();
        // A second start must not add a second check, or the changes below would be told twice.
        InternetVerifier.StartReachableRoutine();
        _network.HasNetwork = true;
        Wait(10);
        // The network alone is no news: IsInternetOn is already true, but nothing is told until
        // the cloud is online too.
        Assert.Empty(_heard);
        Assert.True(InternetVerifier.IsInternetOn());
        Assert.False(InternetVerifier.IsServerAvailable);

        InternetVerifier.SetOnline(true);
        Assert.Equal(["available True"], _heard);
        Wait(2);
        _network.HasNetwork = false;
        Wait(2);
        _network.HasNetwork = true;
        Wait(2);
        // The first entry came straight from SetOnline. The periodic check then tells availability
        // again together with reachability, and afterwards one pair for each change of the
        // network.
        Assert.Equal(
            ["available True", "reachable True", "available False", "reachable False", "available True", "reachable True"],
            _heard[1..]);
        _network.HasNetwork = false;
        Wait(2);
    }

    [Fact]
    public void An_answer_on_another_thread_is_told_on_the_main_thread()
    {
        _loop.PumpUntil(Task.Run(() => InternetVerifier.SetOnline(true)));
        _loop.PumpUntil(() => _heard.Count > 0);
        Assert.Equal(["available True"], _heard);
    }

    /// <summary>
    /// The prefix makes a call from another thread fail the comparison of the lists.
    /// </summary>
    private void HearAvailability(bool isAvailable) => _heard.Add((_loop.IsMainThread ? "" : "elsewhere ") + "available " + isAvailable);

    private void HearReachability(bool isReachable) => _heard.Add("reachable " + isReachable);

    private void Wait(int seconds) => _loop.Advance(TimeSpan.FromSeconds(seconds));

    private sealed class Network : IReachability
    {
        public bool HasNetwork { get; set; }
    }
}
