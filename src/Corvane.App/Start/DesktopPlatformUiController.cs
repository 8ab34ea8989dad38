namespace Corvane.App.Start;

/// <summary>Joins the services with the desktop's screens, in the order in which these need each other.</summary>
public sealed class DesktopPlatformUiController(MainWindow window) : IDisposable
{
    private ApplicationWatchDog? _watchDog;

    /// <summary>What the dive computers and the application said to each other, for support.</summary>
    public SessionLogger SessionLogger { get; } = new();

    public void Initialize() => _watchDog = new ApplicationWatchDog(window, window.ScaledContent);

    public void Dispose() => _watchDog?.Dispose();
}
