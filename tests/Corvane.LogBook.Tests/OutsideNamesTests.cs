using System.Reflection;
using Corvane.Connector;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests;

/// <summary>Files, the cloud and other installations know these names. Whoever renames a member here would not hear of it otherwise.</summary>
public class OutsideNamesTests
{
    [Fact]
    public void JSON_and_usage_statistics_keep_their_names()
    {
        var logBook = typeof(LogBookRooms).Assembly;
        var below = logBook.GetReferencedAssemblies().Where(name => name.Name!.StartsWith("Corvane.", StringComparison.Ordinal)).Select(Assembly.Load);
        Type[] sentAsText = [typeof(BluetoothEvents), typeof(TrackableWindows), typeof(UserActions)];
        string[] lines =
        [
            .. new JsonTypes([logBook, typeof(Conversation).Assembly, .. below]).Lines,
            .. sentAsText.Select(type => $"{type.Name}: {string.Join(", ", Enum.GetNames(type))}"),
        ];
        var known = File.ReadAllLines(Path.Combine(Checkout.Root, "tests", "Corvane.LogBook.Tests", "OutsideNames.txt")).SelectMany(GetNames).ToHashSet();

        var gone = string.Join('\n', known.Except(lines.SelectMany(GetNames)));
        Assert.True(gone.Length == 0, $"""
            Gone:
            {gone}
            A member that was renamed keeps its name with [JsonProperty], and one of an enumeration its old name. Only what nobody outside has written or reads leaves OutsideNames.txt.
            """);
        var grown = string.Join('\n', lines.Where(line => !GetNames(line).All(known.Contains)));
        Assert.True(grown.Length == 0, $"""
            These have new names, and belong into OutsideNames.txt:
            {grown}
            """);
    }

    /// <summary>The members of a type without a name belong together: another such type may have some of them too.</summary>
    private static IEnumerable<string> GetNames(string line)
        => line.Split(": ") is [var type, var members] ? members.Split(", ").Select(member => $"{type}.{member}") : [line];
}
