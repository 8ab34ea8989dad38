namespace Corvane.SyncFramework;

/// <summary>Holds what the application has told the framework, once and before the first record is stored.</summary>
public static class OrrerySync
{
    private static SyncConfig? _config;

    public static SyncConfig Config => _config ?? throw new InvalidOperationException("The sync framework has not been set up.");

    public static void Init(SyncConfig config) => _config = config;
}
