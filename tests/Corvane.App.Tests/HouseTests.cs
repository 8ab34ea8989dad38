/*
 * Checks the checkout itself as text, reading project files, sources and Markdown pages under
 * Checkout.Root without building or loading them. Some tests collect offenders with a query and
 * expect none, so a failure names them; others sort two lists and compare them, so that a missing
 * and a surplus entry both fail. Below and Rooms are the hand-kept rules, and have to change
 * together with the folders they describe.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Corvane.TestKit;

namespace Corvane.App.Tests;

public class HouseTests
{
    /// <summary>
    /// Names the projects that each project may reference directly. Nothing is inferred through a
    /// chain, so Corvane.LogBook lists Corvane.Foundation although Corvane.Dives may reference it
    /// too. An entry only permits, and an unused one passes.
    /// </summary>
    private static readonly Dictionary<string, string[]> Below = new()
    {
        ["Corvane.Foundation"] = [],
        ["Corvane.Dives"] = ["Corvane.Foundation"],
        ["Corvane.DeviceProtocol"] = ["Corvane.Foundation"],
        ["Corvane.SyncFramework"] = ["Corvane.Foundation"],
        ["Corvane.LogBook"] = ["Corvane.Dives", "Corvane.DeviceProtocol", "Corvane.SyncFramework", "Corvane.Foundation"],
        ["Corvane.Connector"] = ["Corvane.Dives", "Corvane.DeviceProtocol", "Corvane.Foundation"],
        // The connector only ships with the application, which starts it.
        ["Corvane.App"] = ["Corvane.LogBook", "Corvane.Dives", "Corvane.DeviceProtocol", "Corvane.SyncFramework", "Corvane.Foundation", "Corvane.Connector"],
    };

    [Fact]
    public void References_go_down_only_and_every_project_has_its_place()
    {
        var projects = Directory.GetFiles(Path.Combine(Checkout.Root, "src"), "*.csproj", SearchOption.AllDirectories);
        // Comes before the loop so that a project without an entry fails here with both lists
        // instead of throwing at the lookup in Below.
        Assert.Equal(Below.Keys.Order(), projects.Select(Path.GetFileNameWithoutExtension).Order());
        foreach (var project in projects)
        {
            var name = Path.GetFileNameWithoutExtension(project);
            Assert.Empty(References(project, "ProjectReference").Select(path => Path.GetFileNameWithoutExtension(path)).Except(Below[name]));
        }
    }

    [Fact]
    public void Only_the_application_knows_the_window_toolkit()
    {
        foreach (var project in Directory.GetFiles(Path.Combine(Checkout.Root, "src"), "*.csproj", SearchOption.AllDirectories))
        {
            if (Path.GetFileNameWithoutExtension(project) == "Corvane.App") continue;
            Assert.DoesNotContain(References(project, "PackageReference"), package => package.StartsWith("Avalonia", StringComparison.Ordinal));
        }
    }

    /// <summary>Others would take a file that is held for a moment, or that the disk can't read, for one that isn't there.</summary>
    [Fact]
    public void Only_the_files_room_reads_and_copies_files()
    {
        var source = Path.Combine(Checkout.Root, "src");
        // The pattern catches File.ReadAllText(, File.Open( and File.OpenRead(, but neither
        // File.OpenWrite( nor File.Exists(. It searches raw text, so a call inside a comment
        // counts too.
        Assert.Empty(
            from file in Directory.GetFiles(source, "*.cs", SearchOption.AllDirectories)
            let name = Path.GetRelativePath(source, file).Replace('\\', '/')
            where !name.StartsWith("Corvane.Foundation/Files/", StringComparison.Ordinal)
            from call in Regex.Matches(File.ReadAllText(file), @"\bFile\.(Read\w+|Open(Read|Text)?|Copy)\(").Select(match => match.Value)
            select $"{name}: {call}");
    }

    /// <summary>The rooms of the log book from the ground up: each may use those before it.</summary>
    private static readonly string[] Rooms =
    [
        "Graph", "Uddf", "Store", "Browsing", "Details", "Statistics", "Cards", "Accounts", "DiveSites", "Map", "DiveSync", "Cloud",
        "DiveComputers", "LegacyComputers", "Partner", "Exchange", "Printing", "Usage", "Support", "Start",
    ];

    /// <summary>The plan of the house, and what each room says of itself.</summary>
    private static IEnumerable<string> Pages
        => Directory.GetFiles(Path.Combine(Checkout.Root, "src"), "README.md", SearchOption.AllDirectories).Append(Path.Combine(Checkout.Root, "docs", "architecture.md"));

    [Fact]
    public void A_room_of_the_log_book_uses_only_rooms_below_it()
    {
        var logBook = Path.Combine(Checkout.Root, "src", "Corvane.LogBook");
        var folders = Directory.GetDirectories(logBook).Select(path => Path.GetFileName(path)!).Except(["bin", "obj", "Resources"]);
        // Without this, a new folder missing from Rooms would go unsearched below.
        Assert.Equal(Rooms.Order(), folders.Order());
        // Compares places in Rooms: Store is 2 and Cards is 6, so Store naming
        // Corvane.LogBook.Cards is reported, while the reverse passes. A name that is no room gets
        // -1 from IndexOf and passes as well.
        Assert.Empty(
            from room in Rooms
            from file in Directory.GetFiles(Path.Combine(logBook, room), "*.cs", SearchOption.AllDirectories)
            from used in Regex.Matches(File.ReadAllText(file), @"Corvane\.LogBook\.(\w+)").Select(match => match.Groups[1].Value)
            where Array.IndexOf(Rooms, used) > Array.IndexOf(Rooms, room)
            select $"{room}/{Path.GetFileName(file)} uses {used}");
    }

    /// <summary>Of a type and its member, both have to stand in one file.</summary>
    [Fact]
    public void The_pages_that_lead_through_the_code_name_only_what_it_has()
    {
        var obj = $"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}";
        // Turns each file into the set of its words. Lines that start with // are left out, so a
        // name that lives on only in such a comment doesn't count as code.
        var files = (
            from folder in new[] { "src", "tests" }
            from file in Directory.EnumerateFiles(Path.Combine(Checkout.Root, folder), "*", SearchOption.AllDirectories)
            where Path.GetExtension(file) is ".cs" or ".axaml" && !file.Contains(obj, StringComparison.Ordinal)
            let code = string.Join('\n', File.ReadLines(file).Where(line => !line.TrimStart().StartsWith("//", StringComparison.Ordinal)))
            select Regex.Matches(code, @"\w+").Select(match => match.Value).ToHashSet()).ToList();
        // Only names in backticks with a capital first letter are taken. Store.Open is split into
        // Store and Open, and a single file must hold both words.
        var missing = (
            from page in Pages
            from name in Regex.Matches(File.ReadAllText(page), @"(?<=`)[A-Z]\w*(\.[A-Z]\w*)*(?=`)").Select(match => match.Value).Distinct()
            where !files.Exists(words => name.Split('.').All(words.Contains))
            select $"{name} in {Path.GetRelativePath(Checkout.Root, page)}").ToList();
        Assert.True(missing.Count == 0, "The code has no longer:\n" + string.Join('\n', missing));
    }

    [Fact]
    public void Every_link_of_the_pages_leads_to_a_file()
    {
        string[] pages = [.. Pages, Path.Combine(Checkout.Root, "README.md"), Path.Combine(Checkout.Root, "samples", "README.md")];
        // A target ends at the closing bracket or at #, and is resolved from the page's own
        // folder: setup.md#keys is checked as setup.md, and a bare #keys is not checked.
        // Path.Exists accepts folders too.
        Assert.Empty(
            from page in pages
            from link in Regex.Matches(File.ReadAllText(page), @"(?<=\]\()(?!https?:)[^)#]+").Select(match => match.Value)
            where !Path.Exists(Path.Combine(Path.GetDirectoryName(page)!, link))
            select $"{link} in {Path.GetRelativePath(Checkout.Root, page)}");
    }

    [Fact]
    public void The_table_for_who_ships_Corvane_has_every_name_that_a_deployment_can_have()
    {
        var sources = Directory.GetFiles(Path.Combine(Checkout.Root, "src"), "*.cs", SearchOption.AllDirectories).Select(File.ReadAllText);
        // Sees only names written as a literal in the call, not those passed through a variable.
        var read = sources.SelectMany(source => Regex.Matches(source, """(?<=\b(Deployment\.Get|Address)\(")\w+""")).Select(match => match.Value);
        // The leading bar leaves an empty text at index 0 of the split, so index 1 is the first
        // column, which may hold several names.
        var names = File.ReadLines(Path.Combine(Checkout.Root, "docs", "deployment.md"))
            .Where(line => line.StartsWith("| `", StringComparison.Ordinal))
            .SelectMany(line => Regex.Matches(line.Split('|')[1], @"\w+"))
            .Select(match => match.Value);
        // Only the names from the code are made distinct, so a name that stands twice in the table
        // fails.
        Assert.Equal(read.Distinct().Order(), names.Order());
    }

    /// <summary>
    /// Outside Windows, Path doesn't take a backslash for a separator, so without the replacement
    /// ..\Corvane.Dives\Corvane.Dives.csproj wouldn't yield Corvane.Dives. Each element of this
    /// kind needs an Include.
    /// </summary>
    private static IEnumerable<string> References(string project, string kind)
        => XDocument.Load(project).Descendants(kind).Select(reference => reference.Attribute("Include")!.Value.Replace('\\', '/'));
}
