using Xunit;

namespace Corvane.TestKit;

/// <summary>The settings of a new installation, kept in memory, for as long as the test runs.</summary>
public sealed class FreshSettings : IDisposable
{
    public FreshSettings() => Restart(null);

    /// <summary>What a start of the application does with the preferences stored in <paramref name="folder"/>.</summary>
    public void Restart(string? folder)
    {
        Preferences.Open(folder);
        Settings.Initialize();
    }

    /// <summary>
    /// What has followed the settings is of no later test. Fails while anything keeps the screen awake, so whoever has other
    /// things to tidy up does that before.
    /// </summary>
    public void Dispose()
    {
        string[] awakeFor = [.. Settings.AwakeFor.Select(reason => reason.GetType().Name)];
        Settings.AwakeFor.Clear();
        Settings.Dispose();
        Restart(null);
        Assert.True(awakeFor.Length == 0, $"Nothing lets the screen sleep again after: {string.Join(", ", awakeFor)}");
    }
}
