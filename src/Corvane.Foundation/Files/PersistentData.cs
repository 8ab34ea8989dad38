namespace Corvane.Foundation;

/// <summary>The folder that holds all that this installation keeps. The application sets it when it starts.</summary>
public static class PersistentData
{
    private static string? _folder;

    /// <summary>Until it is set, a new temporary folder: whatever runs without the application leaves the diver's own alone.</summary>
    public static string Folder
    {
        get => _folder ??= Directory.CreateTempSubdirectory("corvane-").FullName;
        set => _folder = value;
    }

    /// <summary>The place where the system wants a program to keep a user's data.</summary>
    public static string UsualFolder => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Corvane");
}
