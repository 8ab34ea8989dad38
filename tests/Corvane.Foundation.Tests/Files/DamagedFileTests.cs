using Microsoft.Data.Sqlite;

namespace Corvane.Foundation.Tests;

public class DamagedFileTests
{
    /// <summary>Nothing lies at the beginning of a process's memory, and Linux answers as for a faulty disk.</summary>
    [Fact]
    public void What_the_disk_cannot_read_is_lost_and_ends_nothing()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux has such a file.");
        using var file = new DamagedFile("/proc/self/mem");
        Assert.Empty(file.ReadParts());
        Assert.True(file.HasLostParts);
        Assert.True(new SqliteException("disk I/O error", 10, 8458).IsDamage());
    }
}
