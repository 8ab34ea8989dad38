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

    /// <summary>What has followed the settings is of no later test.</summary>
    public void Dispose()
    {
        Settings.Dispose();
        Restart(null);
    }
}
