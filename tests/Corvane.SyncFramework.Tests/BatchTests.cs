/*
 * Checks how a pipeline operation splits the lists of a context into batches, runs them through a
 * behaviour and joins the outcome. Run hands a Step and a Work to the pipeline with a batch size
 * of 25. Step records how many batches overlap and leaves one result and one message per batch,
 * from which the tests read the cuts, the order and the failures.
 */
using Corvane.TestKit;

namespace Corvane.SyncFramework.Tests;

public sealed class BatchTests : IDisposable
{
    private readonly CapturedLog _log = new();

    public void Dispose() => _log.Dispose();

    [Theory]
    [InlineData(0, 1)]
    [InlineData(2, 2)]
    public async Task Lists_are_cut_at_the_same_positions_and_put_together_in_their_order(int atOnce, int mostAtOnce)
    {
        var step = new Step(mostAtOnce);
        // 60 numbers and 30 names give three batches: 25 and 25, 25 and 5, 10 and 0. The last gets
        // an empty array of names, not null, or its message would lack the 0.
        var work = new Work { Numbers = [.. Enumerable.Range(0, 60)], Names = ["a", .. Enumerable.Repeat("b", 29)], Secret = "x", PropData = new("for all") };
        var response = await Run(step, work, atOnce);

        Assert.Equal(["25 25", "25 5", "10 0"], response.Messages.Select(message => message.Description));
        Assert.Equal(mostAtOnce, step.MostAtOnce);
        Assert.Same(work, response.Context);
        Assert.Equal(Enumerable.Range(0, 60), work.Numbers);
        Assert.Equal(30, work.Names!.Length);
        // Each batch has added something of its own.
        Assert.Equal(["0 for all ", "25 for all ", "50 for all "], work.Results!);
    }

    [Fact]
    public async Task A_failed_batch_is_an_error_and_costs_no_other()
    {
        // The batches begin at 0, 25 and 50, so the middle one throws. Its exception becomes a
        // message with code -1, and the other two results remain.
        var response = await Run(new Step { FailsAt = 25 }, new() { Numbers = [.. Enumerable.Range(0, 60)], PropData = new("x") }, atOnce: 5);
        Assert.Equal((-1, "disk full"), response.Messages.Where(message => message.Error).Select(message => (message.Code, message.Description)).Single());
        Assert.Equal(2, response.ContextAs<Work>().Results!.Count);
    }

    /// <summary>The whole is as it was: the caller looks at what is answered.</summary>
    [Fact]
    public async Task A_single_batch_is_a_context_of_its_own()
    {
        var work = new Work { Numbers = [1], PropData = new("x") };
        var response = await Run(new Step(), work, atOnce: 1);
        Assert.Null(work.Results);
        Assert.Single(response.ContextAs<Work>().Results!);
        await Assert.ThrowsAsync<ArgumentOutOfRangeException>(() => PipelineProcessesAsync.ProcessPipelineOperation(typeof(BehaviourGetAttribute), new() { BatchSize = 0 }, work));
    }

    private static Task<PipelineResponse> Run(Step step, Work work, int atOnce)
        => PipelineProcessesAsync.ProcessPipelineOperation(typeof(BehaviourGetAttribute), new(step) { BatchSize = 25, SequentialBatchSize = atOnce }, work);

    private sealed class Work : BasePipelineContext
    {
        public List<int> Numbers { get; set; } = [];
        public string[]? Names { get; set; }
        public List<string>? Results { get; set; }

        [BatchIgnore]
        public string Secret { get; set; } = "";
    }

    /// <param name="together">So many batches must run at once before the first one goes on.</param>
    private sealed class Step(int together = 1) : IBehaviour
    {
        private readonly Lock _lock = new();
        /// <summary>
        /// Holds batches back until the expected number overlap. If that never happens, the wait
        /// runs into its time limit instead of hanging. Continuations run asynchronously, so the
        /// batch that completes it does not run the others inline.
        /// </summary>
        private readonly TaskCompletionSource _areTogether = new(TaskCreationOptions.RunContinuationsAsynchronously);
        private int _running;

        public int MostAtOnce { get; private set; }

        /// <summary>
        /// Compared with the first number of a batch; the default -1 matches none, as the numbers
        /// used start at 0.
        /// </summary>
        public int FailsAt { get; init; } = -1;

        [BehaviourGet]
        public async Task Work(Work work, PipeContext messages)
        {
            lock (_lock) MostAtOnce = Math.Max(MostAtOnce, ++_running);
            if (MostAtOnce == together) _areTogether.TrySetResult();
            await _areTogether.Task.WaitAsync(Patience.Longest);
            // The later a batch, the sooner it is done.
            await Task.Delay(60 - work.Numbers[0]);
            // Counted down before the possible exception, so a failing batch does not stay counted
            // as running.
            lock (_lock) _running--;
            if (work.Numbers[0] == FailsAt) throw new IOException("disk full");
            work.Results = [$"{work.Numbers[0]} {work.PropData.Values.Single()} {work.Secret}"];
            messages.AddMessage($"{work.Numbers.Count} {work.Names?.Length}", code: 0);
        }
    }
}
