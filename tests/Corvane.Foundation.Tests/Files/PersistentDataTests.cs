using System.Runtime.Versioning;
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class PersistentDataTests : IDisposable
{
    private const UnixFileMode Own = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
    private const UnixFileMode Shared = Own | UnixFileMode.OtherRead | UnixFileMode.OtherExecute;

    private readonly TemporaryFolder _folder = new();

    public void Dispose()
    {
        PersistentData.Folder = null;
        _folder.Dispose();
    }

    [Fact, UnsupportedOSPlatform("windows")]
    public void Others_cannot_read_a_new_folder_and_one_that_the_diver_has_made_keeps_its_rights()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "There a new folder has the rights of the one that it lies in.");
        Directory.CreateDirectory(_folder.File("club"), Shared);
        foreach (var (name, mode) in new[] { ("new", Own), ("club", Shared) })
        {
            PersistentData.Folder = _folder.File(name);
            PersistentData.KeepOthersOut();
            Assert.Equal(mode, File.GetUnixFileMode(_folder.File(name)));
        }
    }
}
