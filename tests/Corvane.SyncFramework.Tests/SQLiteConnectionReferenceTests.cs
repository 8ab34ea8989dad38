/*
 * Tests that SQLiteConnectionReference holds one open connection at a time and announces each new
 * one through its event.
 */
using Corvane.TestKit;

namespace Corvane.SyncFramework.Tests;

public class SQLiteConnectionReferenceTests
{
    [Fact]
    public void Each_connection_is_announced_once_and_the_former_one_is_closed()
    {
        // Declared before the reference, so it is disposed after it, when the database files are
        // no longer open.
        using var folder = new TemporaryFolder();
        using var reference = new SQLiteConnectionReference();
        var opened = new List<DatabaseConnection>();
        reference.OnConnectionOpened += opened.Add;

        reference.ChangePath(folder.File("a.db"));
        reference.Open();
        // No second Open is needed: the change of path alone closes a.db and announces b.db.
        reference.ChangePath(folder.File("b.db"));

        Assert.Equal(["a.db", "b.db"], opened.Select(connection => Path.GetFileName(connection.DatabasePath)));
        Assert.Same(opened[1], reference.Connection);
        Assert.Throws<ObjectDisposedException>(() => opened[0].Execute("select 1"));

        reference.Close();
        Assert.Null(reference.Connection);
    }
}
