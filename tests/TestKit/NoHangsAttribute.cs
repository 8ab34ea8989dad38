using System.Collections.Concurrent;
using System.Reflection;
using Xunit.v3;

namespace Corvane.TestKit;

/// <summary>Ends a test run that stands still, and names the tests that it was at.</summary>
[AttributeUsage(AttributeTargets.Assembly)]
public sealed class NoHangsAttribute : BeforeAfterTestAttribute
{
    private static readonly ConcurrentDictionary<string, bool> Running = new();
    private static readonly Timer Limit = new(_ => End());
    private static string _last = "";

    public override void Before(MethodInfo methodUnderTest, IXunitTest test)
    {
        Running[_last = test.TestDisplayName] = true;
        Limit.Change(5 * Patience.Longest, Timeout.InfiniteTimeSpan);
    }

    /// <summary>The test has still to clean up.</summary>
    public override void After(MethodInfo methodUnderTest, IXunitTest test) => Running.TryRemove(_last = test.TestDisplayName, out _);

    private static void End() => Environment.FailFast($"These tests hang: {string.Join(", ", Running.IsEmpty ? [_last] : Running.Keys)}");
}
