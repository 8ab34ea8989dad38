using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>Some runs of the simulation. ./simulate-sync does many.</summary>
public sealed class SyncTrialTests : IDisposable
{
    private readonly TrialWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public async Task Nothing_is_lost_between_installations()
    {
        // The second one finds it when a dive is deleted although somebody has noted something about it meanwhile, and the last one
        // when the deletion counts from the time of the dive's log.
        foreach (var seed in new[] { 1, 4, 1049, 669681 })
        {
            var report = await _world.Run(seed);
            Assert.True(report.Losses.Count == 0, $"{report}");
        }
    }
}
