/*
 * Follows an update from the published list through the offer to a browser address or a started
 * installer. The constructor puts a list and a Windows installer into the local cloud's downloads;
 * tests replace the list or stage faults on either. The test class is itself the IInstallers port,
 * which answers with _signer, fails if _starts is false and records what it started. It takes part
 * only where a test assigns it to MachinePorts.Installers; elsewhere the browser gets the address.
 * Wait runs a check and then moves the clock until the expected effect shows.
 */
using System.ComponentModel;
using System.Runtime.InteropServices;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class CloudUpdateManagerTests : IInstallers, IDisposable
{
    /// <summary>
    /// Attribute arguments must be constants, which OSPlatform values are not, so the theories pass
    /// these names and On translates them.
    /// </summary>
    private const string Linux = nameof(Linux), Mac = nameof(Mac), Windows = nameof(Windows);

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedPorts _ports = new();
    private readonly CapturedLog _log = new();
    private readonly LocalCloud _cloud;
    private readonly List<string> _started = [];
    private string? _signer = "Corvane";
    private bool _starts = true;

    public CloudUpdateManagerTests()
    {
        PersistentData.Folder = _folder.File("data");
        _cloud = new(_folder.File("cloud"));
        // The list holds two entries for Windows, and the tests expect 2.10.1, the first, not the
        // higher 3.0.
        Publish("liveupdates/CloudUpdate.xml", $"""
            <Updates>
              {Installer("exe", "2.10.1", "corvane.exe")}{Installer("exe", "3.0", "later.exe")}{Installer("dmg", "2.10.1", "corvane.dmg")}
            </Updates>
            """);
        Publish("corvane.exe", "the installer");
    }

    /// <summary>
    /// Worked out on each read, because the folder is set only in the constructor.
    /// </summary>
    private static string Target => Path.Combine(PersistentData.Folder, "Corvane_Update.exe");

    string? IInstallers.FindSigner(string path) => _signer;

    void IInstallers.Start(string path)
    {
        if (!_starts) throw new Win32Exception();
        // Recording the content instead of the path proves that the complete installer was there
        // when it was started.
        _started.Add(File.ReadAllText(path));
    }

    public void Dispose()
    {
        // These two are static and would otherwise reach into the next test.
        MachinePorts.Installers = null;
        PersistentData.Folder = null;
        _cloud.Dispose();
        _log.Dispose();
        _ports.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Theory]
    [InlineData(Windows, "2.9.5", "/downloads/corvane.exe")]
    [InlineData(Mac, "2.9.5", "/downloads/corvane.dmg")]
    [InlineData(Linux, "2.9.5", "https://downloads.corvane.example/")]
    [InlineData(Windows, "3", "/downloads/corvane.exe")]
    [InlineData(Windows, "", "/downloads/corvane.exe")]
    [InlineData(Windows, "2.10.1", null)]
    public void A_newer_version_is_offered_and_without_a_check_of_its_maker_the_browser_gets_it(string system, string running, string? page)
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        // Versions compare by number: 2.9.5 is older than 2.10.1, although it sorts after it as
        // text. A running version of "3" or an empty one gets the offer as well; the same version
        // gets none.
        var updates = On(system, running);
        Wait(updates.InitCheck(), () => page is null || _ports.Addresses.Count > 0);
        // The description's escaped "<b>" must reach the diver as plain characters, not as markup.
        // The invisible joiners are taken out before comparing.
        Assert.Equal(page is null ? [] : ["Version 2.10.1 is available.\n\nBetter & <b>faster"],
            _ports.Alerts.Select(alert => DisplayText.Plain(alert.Text).Replace("\u2060", "", StringComparison.Ordinal)));
        // A relative page is resolved against the cloud's address, while the absolute one for
        // Linux replaces it.
        Assert.Equal(page is null ? [] : [new Uri(_cloud.Address, page).AbsoluteUri], _ports.Addresses);
    }

    [Theory]
    [InlineData("Corvane", null)]
    [InlineData("Corvane", "updates/installer_not_started")]
    [InlineData("Corvane Ltd.", "updates/installer_refused")]
    [InlineData(null, "updates/installer_refused")]
    public void Windows_starts_only_what_the_maker_has_signed(string? signer, string? failure)
    {
        (_signer, _starts, MachinePorts.Installers) = (signer, failure is null, this);
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        // The first alert is the offer, so a second one means that the update has failed.
        Wait(On(Windows).CheckForUpdate(), () => _started.Count > 0 || _ports.Alerts.Count > 1);
        Assert.Equal(failure is null ? ["the installer"] : [], _started);
        // A refused installer is deleted; one that is properly signed but would not start stays on
        // the disk.
        Assert.Equal(failure != "updates/installer_refused", File.Exists(Target));
        Assert.Equal(failure is null ? [] : [failure], _ports.Alerts.Skip(1).Select(alert => alert.Text));
        Assert.Empty(_ports.Addresses);
    }

    /// <summary>What the cloud does to the list or to the installer, and what the diver reads.</summary>
    [Theory]
    [InlineData("CloudUpdate.xml", "500", "updates/check_failed")]
    [InlineData("CloudUpdate.xml", CloudFaults.LoginPage, "updates/check_failed")]
    [InlineData("corvane.exe", CloudFaults.Cut, "updates/download_failed")]
    [InlineData("corvane.exe", CloudFaults.LoginPage, "updates/download_failed")]
    public void Whoever_asks_for_a_new_version_reads_why_there_is_none(string file, string fault, string failure)
    {
        MachinePorts.Installers = this;
        _cloud.Faults.Stage(file, fault);
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Wait(On(Windows).CheckForUpdate(), () => _ports.Alerts.Exists(alert => alert.Title == "common/update_failed"));
        Assert.Equal(failure, _ports.Alerts[^1].Text);
        Assert.Empty(_started);
        Assert.False(File.Exists(Target));
        _ports.Alerts.Clear();
        // The rest concerns the list only: InitCheck keeps silent about a failed check that
        // CheckForUpdate reports.
        if (file != "CloudUpdate.xml") return;
        Wait(On(Windows).InitCheck(), () => true);
        Assert.Empty(_ports.Alerts);
    }

    [Theory]
    [InlineData("<html><body>Welcome to the hotel</body></html>")]
    [InlineData("<Updates>")]
    public void An_older_list_does_not_hide_that_the_check_failed(string list)
    {
        // One manager makes both checks, so it has already read a good list when the bad one
        // comes. The first alert says that nothing newer exists, and the second must not repeat
        // that.
        var updates = On(Windows, "2.10.1");
        Wait(updates.CheckForUpdate(), () => true);
        Publish("liveupdates/CloudUpdate.xml", list);
        Wait(updates.CheckForUpdate(), () => true);
        Assert.Equal(["updates/cloud_update", "common/update_failed"], _ports.Alerts.Select(alert => alert.Title));
    }

    [Fact]
    public void An_address_that_others_could_change_is_not_opened()
    {
        // The address uses plain http, so even an accepted offer ends in a failure message and the
        // browser is not called.
        Publish("liveupdates/CloudUpdate.xml", """<a><Installer NAME="dmg"><version>9.0</version><url>http://downloads.corvane.example/x.dmg</url></Installer></a>""");
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Wait(On(Mac).InitCheck(), () => _ports.Alerts.Count > 1);
        Assert.Empty(_ports.Addresses);
        Assert.Equal("updates/download_failed", _ports.Alerts[^1].Text);
    }

    private string Installer(string kind, string version, string file) => $"""
        <Installer NAME="{kind}"><version>{version}</version><description>Better &amp; &lt;b>faster</description><url>{_cloud.Deployment.Downloads}{file}</url></Installer>
        """;

    private void Publish(string path, string content)
    {
        var file = Path.Combine(_cloud.Folder, "downloads", path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, content);
    }

    private CloudUpdateManager On(string system, string running = "2.9.5") => new(_cloud.Deployment, running, system switch
    {
        Windows => OSPlatform.Windows,
        Mac => OSPlatform.OSX,
        _ => OSPlatform.Linux,
    });

    /// <summary>An offer takes its turn after half a second, and an installer starts after one.</summary>
    private void Wait(Task check, Func<bool> isDone)
    {
        _loop.PumpUntil(check);
        _loop.Advance(TimeSpan.FromSeconds(1));
        _loop.PumpUntil(() =>
        {
            // Small steps let a timer that starts late, for instance after a download, still run
            // out. The condition is checked after each step.
            _loop.Advance(TimeSpan.FromSeconds(0.1));
            return isDone();
        });
    }
}
