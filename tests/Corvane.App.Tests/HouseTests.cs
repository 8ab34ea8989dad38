using System.Xml.Linq;
using Corvane.TestKit;

namespace Corvane.App.Tests;

public class HouseTests
{
    private static readonly Dictionary<string, string[]> Below = new()
    {
        ["Corvane.Foundation"] = [],
        ["Corvane.Dives"] = ["Corvane.Foundation"],
        ["Corvane.DeviceProtocol"] = ["Corvane.Foundation"],
        ["Corvane.SyncFramework"] = ["Corvane.Foundation"],
        ["Corvane.LogBook"] = ["Corvane.Dives", "Corvane.DeviceProtocol", "Corvane.SyncFramework", "Corvane.Foundation"],
        ["Corvane.App"] = ["Corvane.LogBook", "Corvane.Dives", "Corvane.DeviceProtocol", "Corvane.SyncFramework", "Corvane.Foundation"],
    };

    [Fact]
    public void References_go_down_only_and_every_project_has_its_place()
    {
        var projects = Directory.GetFiles(Path.Combine(Checkout.Root, "src"), "*.csproj", SearchOption.AllDirectories);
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

    private static IEnumerable<string> References(string project, string kind)
        => XDocument.Load(project).Descendants(kind).Select(reference => reference.Attribute("Include")!.Value.Replace('\\', '/'));
}
