/*
 * Tests that a transaction belongs to the flow of execution that began it, not to one connection.
 * Two connections share one file: code inside a unit sees its uncommitted writes through either of
 * them, while other flows see the last commit. Gas reads through the second connection, so its
 * result depends on where it is called. Elsewhere steps out of the current flow, and the event
 * objects hold a unit or a read open while another thread acts. The remaining tests cover undoing
 * after errors, cancellation, a full disk, a foreign reader and closing.
 */
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Foundation.Tests;

public sealed class WriteUnitTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly DatabaseConnection _connection;
    private readonly DatabaseConnection _other;
    private readonly CapturedLog _log = new();

    public WriteUnitTests()
    {
        _connection = new DatabaseConnection(_folder.File("dives.db"));
        _other = new DatabaseConnection(_folder.File("dives.db"));
        _connection.Execute("create table tank(id integer primary key, gas integer)");
        _connection.Execute("insert into tank values (1, 1000), (2, 1000)");
    }

    /// <summary>
    /// Within a unit begun on the other connection this returns the uncommitted values, and outside
    /// it the committed ones.
    /// </summary>
    private List<int> Gas => _other.QueryValues<int>("select gas from tank order by id");

    public void Dispose()
    {
        _connection.Dispose();
        _other.Dispose();
        _log.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task Flows_and_connections_take_turns_and_readers_see_whole_units()
    {
        // Even flows block a pool thread and odd ones are asynchronous. Flows 0 and 3 use the
        // first connection and the others the second, so both styles meet on both connections.
        var writers = Enumerable.Range(0, 6).Select(i => i % 2 == 0 ? Task.Run(() => Repeat(i)) : RepeatAsync(i)).ToArray();
        // Every transfer moves one unit of gas, so a reader that saw half of one would get a sum
        // of 1999.
        var readers = Enumerable.Range(0, 3).Select(_ => Task.Run(() =>
        {
            while (!Task.WhenAll(writers).IsCompleted) Assert.Equal(2000, Gas.Sum());
        })).ToArray();
        await Task.WhenAll([.. writers, .. readers]);

        // Six flows of 50 transfers each move 300.
        Assert.Equal([1000 - 300, 1000 + 300], Gas);

        void Repeat(int flow)
        {
            for (var i = 0; i < 50; i++) Connection(flow).RunInTransaction(() => Transfer(flow));
        }

        async Task RepeatAsync(int flow)
        {
            for (var i = 0; i < 50; i++)
            {
                await Connection(flow).RunInTransaction(async () =>
                {
                    // The work may go on with another thread after this, so the unit has to follow
                    // the flow and not the thread.
                    await Task.Yield();
                    Transfer(flow);
                });
            }
        }

        void Transfer(int flow)
        {
            // Nobody else may write between this read and the updates, whichever connections they use.
            var gas = Connection(flow).QueryValues<int>("select gas from tank order by id");
            // The next flow's number often picks the other connection: flow 0 began its unit on
            // the first and writes here through the second. Both updates must still fall into one
            // unit.
            Connection(flow + 1).Execute("update tank set gas=? where id=1", gas[0] - 1);
            Connection(flow).Execute("update tank set gas=? where id=2", gas[1] + 1);
        }

        DatabaseConnection Connection(int flow) => flow % 3 == 0 ? _connection : _other;
    }

    [Fact]
    public void Reads_elsewhere_go_on_while_a_large_unit_writes()
    {
        _connection.RunInTransaction(() =>
        {
            _connection.Execute("create table raw(bytes blob)");
            // Ten million bytes are more than SQLite's default page cache holds. Changes that
            // spill into the file before the commit could lock readers out.
            for (var i = 0; i < 10; i++) _connection.Execute("insert into raw values (zeroblob(1000000))");
            _connection.Execute("update tank set gas=0");

            Assert.Equal([0, 0], Gas);
            // The same read from outside the unit must neither wait nor see the zeros.
            Assert.Equal([1000, 1000], Elsewhere(() => Gas));
        });
        Assert.Equal([0, 0], Gas);
    }

    [Fact]
    public async Task A_commit_waits_for_a_read_that_takes_longer_than_SQLite_would_wait()
    {
        using var reading = new ManualResetEventSlim();
        using var mayEnd = new ManualResetEventSlim();
        // Runs for each row while the query is still reading. The first row waits here; the event
        // then stays set, so the second passes.
        SlowTank.WhileReading = () =>
        {
            reading.Set();
            mayEnd.Wait();
        };
        var read = Task.Run(() => _other.Query<SlowTank>("select id from tank"));
        // The write may start only once the read is under way, or there would be nothing to wait
        // for.
        reading.Wait();
        var write = Task.Run(() => _connection.Execute("update tank set gas=1"));
        // Holds the read open for 1.5 seconds while the commit is waiting.
        await Task.Delay(1500);
        mayEnd.Set();

        Assert.Equal(2, (await read).Count);
        Assert.Equal(2, await write);
    }

    [Fact]
    public void A_failing_unit_is_undone_and_only_that()
    {
        _connection.RunInTransaction(() =>
        {
            _connection.Execute("update tank set gas=1 where id=1");
            // This unit runs inside the outer one although it uses the other connection. Its last
            // insert repeats id 1, which also undoes the innermost unit that had already ended
            // well; the outer update to 1 remains.
            Assert.Throws<SqliteException>(() => _other.RunInTransaction(() =>
            {
                _other.Execute("update tank set gas=2");
                _other.RunInTransaction(() => _other.Execute("update tank set gas=3"));
                _other.Execute("insert into tank values (1, 4)");
            }));
            Assert.Equal([1, 1000], Gas);
            _connection.RunInTransaction(() => _connection.Execute("update tank set gas=5 where id=2"));
        });
        Assert.Equal([1, 5], Gas);
        Assert.StartsWith("[ERROR]: Exception in RunInTransaction: SQLite Error 19", Assert.Single(_log.Lines, IsOfUnit));

        // InsertAll is a unit of its own: id 3 would fit, but id 1 exists, so neither is kept.
        Assert.Throws<SqliteException>(() => _connection.InsertAll([new Tank { id = 3 }, new Tank { id = 1 }]));
        Assert.Equal([1, 5], Gas);
    }

    [Fact]
    public async Task A_cancelled_unit_is_undone_and_the_next_one_begins()
    {
        using var cancellation = new CancellationTokenSource();
        var working = _connection.RunInTransaction(
            async () =>
            {
                _connection.Execute("update tank set gas=1");
                // The work itself ends normally after this, so the unit has to look at its token
                // again before it commits.
                await cancellation.CancelAsync();
            },
            cancellation.Token);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => working);

        // One that is cancelled while it waits in line never begins.
        using var soon = new CancellationTokenSource();
        using (_connection.BeginTransaction())
        {
            // Started outside this flow, as it would otherwise join the open transaction and not
            // wait. It returns the pending task at once. Had the work begun, it would have failed
            // with InvalidOperationException and not with a cancellation.
            var waiting = Elsewhere(() => _other.RunInTransaction(() => Task.FromException(new InvalidOperationException()), soon.Token));
            await soon.CancelAsync();
            await Assert.ThrowsAnyAsync<OperationCanceledException>(() => waiting);
        }

        // 1001 shows that the cancelled update to 1 was undone and that the next writer gets its
        // turn.
        _other.Execute("update tank set gas=gas+1");
        Assert.Equal([1001, 1001], Gas);
        Assert.DoesNotContain(_log.Lines, IsOfUnit);
    }

    [Fact]
    public async Task Tasks_of_a_unit_write_within_it_one_after_the_other()
    {
        var late = new TaskCompletionSource();
        Task straggler = Task.CompletedTask;
        await Assert.ThrowsAsync<InvalidOperationException>(() => _connection.RunInTransaction(async () =>
        {
            await Task.WhenAll(Enumerable.Range(3, 20).Select(id => Task.Run(() =>
            {
                // Odd ids insert two new rows. Even ids fail on their second row, id 1, and must
                // take back their first without touching what the parallel tasks wrote.
                Action insert = () => _other.InsertAll([new Tank { id = id }, new Tank { id = id % 2 == 0 ? 1 : id + 100 }]);
                if (id % 2 == 0) Assert.Throws<SqliteException>(insert);
                else insert();
            })));
            // Ten of the twenty ids are odd and add two rows each.
            Assert.Equal(2 + 20, Gas.Count);
            straggler = Task.Run(async () =>
            {
                // The task inherits the unit's flow but writes only after the unit has ended.
                await late.Task;
                _connection.InsertAll([new Tank { id = 500 }]);
            });
            throw new InvalidOperationException();
        }));
        Assert.Equal(2, Gas.Count);

        // A task that goes on after the unit has ended writes outside it.
        late.SetResult();
        // The straggler's row is kept, so its insert was not tied to the unit that was undone.
        await straggler;
        Assert.Equal(3, Gas.Count);
    }

    [Fact]
    public void What_a_unit_posts_to_the_main_thread_is_no_part_of_it()
    {
        using var mainLoop = new PumpedMainLoop();
        using var posted = new ManualResetEventSlim();
        using var mayEnd = new ManualResetEventSlim();
        ExecutionContext? flow = null;
        var working = Task.Run(() => _connection.RunInTransaction(() =>
        {
            _connection.Execute("update tank set gas=1");
            // Taken inside the unit, so it carries whatever marks code as part of it.
            flow = ExecutionContext.Capture();
            posted.Set();
            mayEnd.Wait();
        }));
        posted.Wait();

        List<int> gas = [];
        // Runs on the test's thread while the unit is still open. Despite the captured flow it
        // must see the committed 1000.
        ExecutionContext.Run(flow!, _ => gas = Gas, null);
        mayEnd.Set();
        mainLoop.PumpUntil(working);

        Assert.Equal([1000, 1000], gas);
        Assert.Equal([1, 1], Gas);
    }

    [Fact]
    public void After_a_full_disk_nothing_more_is_written_as_part_of_the_lost_unit()
    {
        _connection.Execute("create table raw(bytes blob)");
        Assert.Throws<InvalidOperationException>(() => _connection.RunInTransaction(() =>
        {
            _connection.Execute("update tank set gas=1");
            // At SQLite's default page size of 4096 bytes this allows about 80 KB, far less than
            // the insert below needs.
            _connection.Execute("pragma max_page_count=20");
            // 13 is SQLite's code for a full database, an error on which it may roll back the
            // whole transaction by itself. The next update would then be committed alone, unless
            // it is refused.
            Assert.Equal(13, Assert.Throws<SqliteException>(() => _connection.Execute("insert into raw values (zeroblob(1000000))")).SqliteErrorCode);
            _connection.Execute("update tank set gas=2");
        }));
        Assert.Equal([1000, 1000], Gas);
    }

    [Fact]
    public void When_another_program_keeps_reading_a_commit_fails_as_a_whole()
    {
        // Without pooling the file is closed for good when this is disposed.
        using var program = new SqliteConnection($"Data Source={_folder.File("dives.db")};Pooling=False");
        program.Open();
        using var query = program.CreateCommand();
        query.CommandText = "select * from tank";
        // The open reader keeps its lock on the file, so the commit ends with 5, SQLite's code for
        // busy.
        using (query.ExecuteReader())
            Assert.Equal(5, Assert.Throws<SqliteException>(() => _connection.RunInTransaction(() => _connection.Execute("update tank set gas=1"))).SqliteErrorCode);

        Assert.Equal([1000, 1000], Gas);
        // The failed unit must leave no lock or open transaction behind, so this write succeeds
        // once the reader is closed.
        _connection.Execute("update tank set gas=2");
        Assert.Equal([2, 2], Gas);
    }

    [Fact]
    public void Closing_undoes_an_open_transaction_and_lets_go_of_the_file()
    {
        using (var unit = _connection.BeginTransaction())
        {
            // An explicit transaction does not nest, not even through the other connection,
            // whereas RunInTransaction does.
            Assert.Equal(
                "Cannot begin a transaction while already in a transaction.",
                Assert.Throws<InvalidOperationException>(() => _other.BeginTransaction()).Message);
            _connection.Execute("update tank set gas=1");
            _connection.Close();
            // The transaction is gone by now, so committing must fail loudly, and leaving the
            // using block afterwards must not throw.
            Assert.ThrowsAny<InvalidOperationException>(unit.Commit);
        }

        Assert.Equal([1000, 1000], Gas);
        Assert.Throws<ObjectDisposedException>(() => _connection.QueryValues<int>("select 1"));
        _other.Close();
        // Windows refuses to move a file that is still open, so this shows that both connections
        // have let go.
        File.Move(_folder.File("dives.db"), _folder.File("moved.db"));
    }

    private static bool IsOfUnit(string line) => line.Contains("RunInTransaction", StringComparison.Ordinal);

    /// <summary>On a thread that is no part of the test's own flow.</summary>
    private static T Elsewhere<T>(Func<T> work)
    {
        // Waits in place and does not await, because the flow must be restored on the thread that
        // suppressed it.
        using (ExecutionContext.SuppressFlow()) return Task.Run(work).WaitAsync(Patience.Longest).GetAwaiter().GetResult();
    }

    /// <summary>
    /// Maps the id column to a setter that calls the hook, which lets a test stop a query in the
    /// middle of its rows.
    /// </summary>
    private sealed class SlowTank
    {
        public static Action WhileReading { get; set; } = () => { };

        public int id
        {
            get => 0;
            set => WhileReading();
        }
    }

    private sealed class Tank
    {
        [PrimaryKey]
        public int id { get; set; }

        public int gas { get; set; }
    }
}
