using System.Diagnostics;
using Xunit;

namespace Corvane.TestKit;

/// <summary>An empty folder that goes with the test.</summary>
public sealed class TemporaryFolder : IDisposable
{
    public string Path { get; } = Directory.CreateTempSubdirectory("corvane-").FullName;

    public string File(params string[] names) => System.IO.Path.Combine([Path, .. names]);

    /// <summary>Another path to a file or folder.</summary>
    public static void Link(string path, string target)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows makes such links for administrators only.");
        Directory.CreateSymbolicLink(path, target);
    }

    /// <summary>Another thread may still write a last file.</summary>
    public void Dispose()
    {
        for (var start = Stopwatch.GetTimestamp(); Directory.Exists(Path);)
        {
            try
            {
                Directory.Delete(Path, recursive: true);
            }
            catch (IOException) when (Stopwatch.GetElapsedTime(start) < Patience.Longest)
            {
                Thread.Sleep(10);
            }
        }
    }
}
