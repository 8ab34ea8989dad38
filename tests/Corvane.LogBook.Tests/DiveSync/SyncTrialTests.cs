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
        // The last one has found a cut log that stayed on some machines.
        foreach (var seed in new[] { 1, 2, 1049 })
        {
            var report = await _world.Run(seed);
            Assert.True(report.Losses.Count == 0, $"{report}");
        }
    }
}
