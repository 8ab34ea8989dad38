using System.IO.Compression;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Foundation.Tests;

public sealed class ZipUtilTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    [Fact]
    public async Task A_database_is_archived_whole_while_somebody_writes_to_it()
    {
        var account = Directory.CreateDirectory(_folder.File("account")).FullName;
        File.WriteAllText(Path.Combine(account, "Höhle.txt"), "notes");
        using var connection = Open(Path.Combine(account, "dive_data.db"));
        Execute(connection, "CREATE TABLE dives AS WITH n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n LIMIT 20000) SELECT 12 AS depth FROM n");
        // More pages than the cache holds: half of the change is in the file, half is not.
        Execute(connection, "PRAGMA cache_size = 1; BEGIN; UPDATE dives SET depth = 40");

        var archiving = Task.Run(() => ZipUtil.CreateZipFileFromFolder(account, "backup.zip", _folder.Path));
        await Task.Delay(100);
        Execute(connection, "COMMIT");

        Assert.Equal(["Höhle.txt", "dive_data.db"], Unpack(await archiving).Order(StringComparer.Ordinal));
        using var copy = Open(_folder.File("unpacked", "dive_data.db"));
        Assert.Equal(20_000L, Execute(copy, "SELECT count(*) FROM dives WHERE depth = 40"));
    }

    [Fact]
    public void A_folder_without_files_gives_an_archive_without_entries()
    {
        var folder = Directory.CreateDirectory(_folder.File("empty")).FullName;
        Assert.Empty(Unpack(ZipUtil.CreateZipFileFromFolder(folder, "backup.zip", _folder.Path)));
    }

    [Fact]
    public void A_damaged_database_is_archived_as_it_is()
    {
        var database = _folder.File("dive_data.db");
        File.WriteAllText(database, new string('x', 5_000));
        File.WriteAllText(database + "-journal", "");

        ZipUtil.AddFilesToZip([database], _folder.File("backup.zip"));

        Assert.Equal(["dive_data.db", "dive_data.db-journal"], Unpack(_folder.File("backup.zip")).Order());
        Assert.Equal(File.ReadAllBytes(database), File.ReadAllBytes(_folder.File("unpacked", "dive_data.db")));
    }

    [Fact]
    public void Files_join_those_that_an_archive_has()
    {
        var zip = _folder.File("backup.zip");
        ZipUtil.CreateEmptyZipFile(zip);
        Assert.Equal(22, new FileInfo(zip).Length);
        Assert.Empty(Unpack(zip));

        foreach (var name in new[] { "one", "two" })
        {
            File.WriteAllText(_folder.File(name), name);
            ZipUtil.AddFilesToZip([_folder.File(name)], zip);
        }

        Assert.Equal(["one", "two"], Unpack(zip));
    }

    /// <summary>With another codec than the one that wrote the archive.</summary>
    private List<string> Unpack(string zip)
    {
        using var archive = ZipFile.OpenRead(zip);
        archive.ExtractToDirectory(_folder.File("unpacked"), overwriteFiles: true);
        return [.. archive.Entries.Select(entry => entry.FullName)];
    }

    private static SqliteConnection Open(string path)
    {
        var connection = new SqliteConnection($"Data Source={path};Pooling=False");
        connection.Open();
        return connection;
    }

    private static object? Execute(SqliteConnection connection, string sql)
    {
        using var command = connection.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }
}
