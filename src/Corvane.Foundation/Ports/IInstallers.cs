namespace Corvane.Foundation;

/// <summary>Installers of the application, where the system can tell who has made them.</summary>
public interface IInstallers
{
    /// <summary>Whose signature the file has; none when it has no sound one.</summary>
    string? FindSigner(string path);

    /// <exception cref="Exception">The installer doesn't start.</exception>
    void Start(string path);
}
