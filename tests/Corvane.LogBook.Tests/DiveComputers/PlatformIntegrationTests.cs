using System.Runtime.Versioning;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public class PlatformIntegrationTests
{
    [Fact, UnsupportedOSPlatform("windows")]
    public void A_connector_that_lost_its_mark_as_a_program_gets_it_back()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "No file on Windows has such a mark.");
        using var folder = new TemporaryFolder();
        var path = folder.File("a \"connector\"; x");
        File.WriteAllText(path, "");
        File.SetUnixFileMode(path, UnixFileMode.UserRead | UnixFileMode.UserWrite);
        PlatformIntegration.MacModifyToEditorExecutable(path);
        PlatformIntegration.MacModifyToEditorExecutable(folder.File("none"));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute, File.GetUnixFileMode(path));
    }
}
