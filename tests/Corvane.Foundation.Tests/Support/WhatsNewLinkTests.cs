/*
 * Follows how opening the release notes marks a version as read. Each test points the static
 * PersistentData.Folder at a temporary folder, so the remembered version starts out absent and
 * reads as 0.0.0.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class WhatsNewLinkTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();

    public WhatsNewLinkTests() => PersistentData.Folder = _folder.Path;

    public void Dispose()
    {
        // Reset before the folder is deleted, so that the static path does not outlive it.
        PersistentData.Folder = null;
        _folder.Dispose();
    }

    [Fact]
    public async Task The_news_of_a_version_are_new_until_their_page_was_opened()
    {
        using var ports = new ScriptedPorts();
        Assert.Equal(("0.0.0", false), (CVCVersion.LastUserInfoExaminedVersion, CVCVersion.HasUserLookedAtWhatsNew));

        await WhatsNewLink.OpenLinkCurrentVersion();
        Assert.EndsWith($"/cvc_release_notes/index.html?version={CVCVersion.Version}", Assert.Single(ports.Addresses));
        Assert.Equal(CVCVersion.Version, File.ReadAllText(_folder.File("LastCVCVersion")));
        Assert.True(CVCVersion.HasUserLookedAtWhatsNew);

        // Opening another version's page overwrites the remembered one, and the current version
        // then counts as unread again.
        await WhatsNewLink.OpenLink("0.9.1");
        Assert.Equal(("0.9.1", false), (CVCVersion.LastUserInfoExaminedVersion, CVCVersion.HasUserLookedAtWhatsNew));
        CVCVersion.Clear();
        Assert.Equal("0.0.0", CVCVersion.LastUserInfoExaminedVersion);
    }

    [Fact]
    public async Task A_page_that_did_not_open_was_not_read()
    {
        // No ScriptedPorts here, so the page does not open and no version is remembered.
        await WhatsNewLink.OpenLinkCurrentVersion();
        Assert.False(CVCVersion.HasUserLookedAtWhatsNew);
    }
}
