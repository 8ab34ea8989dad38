/*
 * Tests how a pipeline picks the methods of its behaviours by their attributes, and in which order
 * it runs them. Run starts one operation, named by its attribute type, and the steps write what
 * they did into a shared Notes context, whose lines are then compared. Other behaviours throw or
 * report an error, to show how much of the operation still runs afterwards.
 */
using Corvane.TestKit;

namespace Corvane.SyncFramework.Tests;

public sealed class PipelineTests : IDisposable
{
    private readonly CapturedLog _log = new();

    public void Dispose() => _log.Dispose();

    [Fact]
    public async Task Each_operation_calls_the_methods_that_are_marked_for_it_in_their_phases()
    {
        var (commit, get) = (new Notes(), new Notes());
        var pipeline = new OrreryPipeline(new Step("a"), new Step("b"));
        await Run<BehaviourCommitAttribute>(pipeline, commit);
        await Run<BehaviourGetAttribute>(pipeline, get);

        // The phases before and after the batch each go through all behaviours. In between, each
        // behaviour finishes its commit and its do method before the next one starts.
        Assert.Equal("before a, before b, commit a, do a, commit b, do b, after a, after b", string.Join(", ", commit.Lines));
        // Step has no method marked for Get, so only the one marked BehaviourDo runs.
        Assert.Equal("do a, do b", string.Join(", ", get.Lines));
    }

    [Fact]
    public async Task A_failure_in_a_batch_is_reported_and_what_follows_the_batches_still_runs()
    {
        var notes = new Notes();
        var response = await Run<BehaviourCommitAttribute>(new(new Step("a"), new Failing(), new Step("b")), notes);

        // The exception ends the batch phase, so b neither commits nor does its do method, but the
        // phase after it runs for both steps. The exception comes back as a message with code -1
        // instead of being thrown.
        Assert.Equal("before a, before b, commit a, do a, after a, after b", string.Join(", ", notes.Lines));
        Assert.True(response.Messages.Single() is { Error: true, Code: -1, Description: "disk full", StackTrace: not null });
        Assert.Contains(_log.Lines, line => line.Contains("disk full"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_reported_error_can_end_its_phase_and_the_operation(bool endsAll)
    {
        var notes = new Notes();
        // Reporting stands first, so its error comes up before Step could write "before a".
        // TerminateOnMessageError ends that phase; TerminateOnException decides whether the whole
        // operation ends with it.
        var pipeline = new OrreryPipeline(new Reporting(), new Step("a")) { Id = "SyncGet", TerminateOnMessageError = true, TerminateOnException = endsAll };
        if (endsAll)
        {
            Assert.StartsWith("OrreryPipeline Critical in ", (await Assert.ThrowsAsync<InvalidOperationException>(() => Run<BehaviourCommitAttribute>(pipeline, notes))).Message);
            Assert.Empty(notes.Lines);
            return;
        }

        var messages = (await Run<BehaviourCommitAttribute>(pipeline, notes)).Messages;
        Assert.Equal("[ID: SyncGet] [PipelineTests+Reporting] [Code: 7   ] no answer", messages[0].ToReportString());
        // The reported error is followed by a second message with code -1, which does not itself
        // count as an error.
        Assert.Equal((true, -1, false), (messages[0].Error, messages[1].Code, messages[1].Error));
        Assert.DoesNotContain("before a", notes.Lines);
        Assert.Contains("commit a", notes.Lines);
    }

    private static Task<PipelineResponse> Run<TOperation>(OrreryPipeline pipeline, Notes notes)
        => PipelineProcessesAsync.ProcessPipelineOperation(typeof(TOperation), pipeline, notes);

    private sealed class Notes : BasePipelineContext
    {
        public List<string> Lines { get; } = [];
    }

    private sealed class Step(string name) : IBehaviour
    {
        [BehaviourCommit]
        public async Task Work(Notes notes, PipeContext messages)
        {
            // Yielding makes the method really asynchronous. "do a" can follow "commit a" only if
            // the pipeline awaits the returned task.
            await Task.Yield();
            notes.Lines.Add($"commit {name}");
        }

        /// <summary>The first one that is declared counts.</summary>
        [BehaviourCommit]
        public void Again(Notes notes, PipeContext messages) => notes.Lines.Add("never");

        [BehaviourCommit, PreBatchBehaviour]
        public void Before(Notes notes, PipeContext messages) => notes.Lines.Add($"before {name}");

        [BehaviourCommit, PostBatchBehaviour]
        public void After(Notes notes, PipeContext messages) => notes.Lines.Add($"after {name}");

        [BehaviourDo]
        public void Always(Notes notes, PipeContext messages) => notes.Lines.Add($"do {name}");
    }

    private sealed class Failing : IBehaviour
    {
        [BehaviourCommit]
        public void Work(Notes notes, PipeContext messages) => throw new IOException("disk full");
    }

    private sealed class Reporting : IBehaviour
    {
        [BehaviourCommit, PreBatchBehaviour]
        public void Before(Notes notes, PipeContext messages) => messages.AddError(7, "no answer");
    }
}
