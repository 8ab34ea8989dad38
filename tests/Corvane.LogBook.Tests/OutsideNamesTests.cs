using System.Reflection;
using Corvane.Connector;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests;

/// <summary>Files, the cloud and other installations know these names. Whoever renames a member here would not hear of it otherwise.</summary>
public class OutsideNamesTests
{
    [Fact]
    public void JSON_keeps_its_names()
    {
        var logBook = typeof(LogBookRooms).Assembly;
        var below = logBook.GetReferencedAssemblies().Where(name => name.Name!.StartsWith("Corvane.", StringComparison.Ordinal)).Select(Assembly.Load);
        var lines = new JsonTypes([logBook, typeof(Conversation).Assembly, .. below]).Lines;
        var known = File.ReadAllLines(Path.Combine(Checkout.Root, "tests", "Corvane.LogBook.Tests", "OutsideNames.txt")).SelectMany(GetNames).ToHashSet();

        var gone = known.Except(lines.SelectMany(GetNames)).ToList();
        var grown = lines.Where(line => !GetNames(line).All(known.Contains)).ToList();
        Assert.True(gone.Count + grown.Count == 0, $"""
            Gone:
            {string.Join('\n', gone)}
            Keep the name with [JsonProperty] on the renamed member. Only what nobody outside has ever read or written leaves OutsideNames.txt.

            With new names, to be put into OutsideNames.txt:
            {string.Join('\n', grown)}
            """);
    }

    /// <summary>The members of a type without a name belong together: another such type may have some of them too.</summary>
    private static IEnumerable<string> GetNames(string line)
        => line.Split(": ") is [var type, var members] ? members.Split(", ").Select(member => $"{type}.{member}") : [line];
}
