using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class SessionLoggerTests
{
    private readonly SessionLogger _log = new();

    [Fact]
    public async Task A_line_names_the_method_that_wrote_it()
    {
        var writers = new List<string>();
        _log.OnLog += line => writers.Add(line[(line.IndexOf(']') + 1)..]);

        Plain();
        await Asynchronous();
        new List<string> { "lambda" }.ForEach(text => _log.Log(text));
        _log.Log("given", "Class", "Method");

        Assert.Equal(
        [
            " SessionLoggerTests.Plain: plain\n",
            " SessionLoggerTests.Asynchronous: asynchronous\n",
            " SessionLoggerTests.A_line_names_the_method_that_wrote_it: lambda\n",
            " Class.Method: given\n",
        ], writers);
    }

    [Fact]
    public void The_newest_lines_are_kept_whichever_thread_wrote_them()
    {
        using var loop = new PumpedMainLoop();
        Parallel.For(0, 2000, i => _log.Log("old", "", ""));
        for (var i = 1; i <= 500; i++) _log.Log(i.ToString(), "", "");

        var time = loop.Clock.GetLocalNow().DateTime;
        Assert.Equal(string.Concat(Enumerable.Range(1, 500).Select(i => $"[{time}] .: {i}\n")), _log.GetStringLog());
    }

    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private void Plain() => _log.Log("plain");

    private async Task Asynchronous()
    {
        await Task.Yield();
        _log.Log("asynchronous");
    }
}
