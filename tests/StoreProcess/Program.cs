using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

// A process of its own at a log book, for tests that kill it, give it a small disk or share the file with it.
// It says "begun" when it sets to work.
var (work, path) = (args[0], args[1]);
using var store = LogBookFile.Open(path);
switch (work)
{
    // import PATH FIRST-DAY COUNT
    case "import":
        DiveLog[] dives = [.. SampleDives.Daily(count: int.Parse(args[3]), firstDay: int.Parse(args[2]))];
        Console.WriteLine("begun");
        var import = await store.UpsertLogDataAsync(dives, dive => [new("cv-qnf", NativeLogWriter.Write(dive))]);
        var code = import.Failures is [(_, SqliteException error), ..] ? error.SqliteErrorCode : 0;
        var (loaded, _) = await store.GetDiveLogsAsync(await store.GetAllIdsAsync());
        Console.WriteLine($"{import.Ids.Count} stored, {import.Failures.Count} failed with code {code}, {loaded.Count} in the log book");
        return;

    // delete PATH
    case "delete":
        var ids = await store.GetAllIdsAsync();
        Console.WriteLine("begun");
        await store.RemoveDiveLogsByIdsAsync(ids);
        return;
}
