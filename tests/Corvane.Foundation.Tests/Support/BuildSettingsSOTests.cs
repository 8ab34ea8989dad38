/*
 * Pins the exact build text given to support, and ties the current settings to CVCVersion.
 */
namespace Corvane.Foundation.Tests;

public class BuildSettingsSOTests
{
    [Fact]
    public void Support_is_told_exactly_which_build_it_is()
    {
        // The time is in milliseconds since 1970 and falls on 02:33:45 UTC; the seconds are
        // dropped.
        var build = new BuildSettingsSO { Version = "1.2.0", BuildNumber = "812", CommitNumber = "4f1c", BuildTime = 1_797_993_225_000, CodeName = "Slack_Tide" };
        Assert.Equal("Version: 1.2.0\nBuild: 812\nCommit: 4f1c\nTime: 2026-12-23 02:33\nCode name: Slack Tide", build.FormatBuildVersion());
        Assert.DoesNotContain('_', BuildSettingsSO.Current.FormatBuildVersion());
        Assert.Equal(CVCVersion.Version, BuildSettingsSO.Current.Version);
    }
}
