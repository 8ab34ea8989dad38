using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class ErrorDivesTests : IDisposable
{
    private readonly DiverWithLogBook _diver = new();

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void Dives_that_cannot_be_read_are_copied_for_support_once_a_day()
    {
        var dives = _diver.Store(SampleDives.Daily(4).Select(LogFile.Of));
        var unreadable = new byte[1000];
        _diver.LogBook.Execute("UPDATE log_data SET data_bytes_1=? WHERE log_id=?", unreadable.ToCompressedByteArray(), dives[1].DiveID);
        _diver.LogBook.Execute("UPDATE log_data SET data_bytes_1=? WHERE log_id=?", unreadable, dives[2].DiveID);
        var folder = Path.Combine(Path.GetDirectoryName(_diver.LogBook.DatabasePath)!, "error_dives");

        Open();
        var source = Assert.Single(Directory.GetFiles(folder, $"sf_{dives[1].DiveID}_*"));
        Assert.Equal(unreadable, File.ReadAllBytes(source));
        Assert.Equal(2, DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(Path.Combine(folder, "error_dives.db")));
        Assert.Contains(dives[2].DiveID, File.ReadAllText(Path.Combine(folder, "error_dives.txt")));

        File.Delete(source);
        Open();
        Assert.False(File.Exists(source));

        // The end of the session waits for its work.
        void Open()
        {
            _diver.Loop.PumpUntil(_diver.Cache.RebuildCacheAsync());
            _diver.OpenAccount("another");
            _diver.OpenAccount("diver");
        }
    }
}
