/*
 * Checks the command that would show a file or folder on each system, without starting it, for
 * paths with blanks and quotes.
 */
using System.Runtime.InteropServices;
using Corvane.App.Machine;
using Corvane.TestKit;

namespace Corvane.App.Tests.Machine;

public class NativeSystemFolderOpenerTests
{
    [Theory]
    [InlineData("WINDOWS", "explorer.exe /select,\"FILE\"", "explorer.exe \"FOLDER\"")]
    [InlineData("OSX", "open -R|FILE", "open FOLDER")]
    [InlineData("LINUX", "xdg-open FOLDER", "xdg-open FOLDER")]
    public void A_name_with_blanks_and_quotes_stays_one_path(string system, string forFile, string forFolder)
    {
        using var folder = new TemporaryFolder();
        var logs = Directory.CreateDirectory(folder.File("my 'logs'")).FullName;
        var file = Path.Combine(logs, "a b.uddf");

        Assert.Equal(forFile, Describe(file));
        Assert.Equal(forFolder, Describe(logs));

        string Describe(string path)
        {
            // Passing the platform in lets every case run on any machine.
            var command = NativeSystemFolderOpener.Command(path, OSPlatform.Create(system));
            // The bar marks where one entry of ArgumentList ends, so open -R|FILE means two
            // arguments.
            var text = $"{command.FileName} {command.Arguments}{string.Join('|', command.ArgumentList)}".Replace('\\', '/');
            // The file goes first because its path begins with the folder's, which would otherwise
            // leave FOLDER/a b.uddf.
            return text.Replace(file.Replace('\\', '/'), "FILE").Replace(logs.Replace('\\', '/'), "FOLDER");
        }
    }
}
