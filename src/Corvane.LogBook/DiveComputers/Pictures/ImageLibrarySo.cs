using System.Text.RegularExpressions;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The pictures of the models by name, each as the path of its file. Capitals and blanks in a name make no difference.</summary>
/// <remarks>For the main thread.</remarks>
public sealed partial class ImageLibrarySo
{
    private readonly Dictionary<string, string?> _runtimeSpriteList = [];

    /// <summary>A picture was added or replaced.</summary>
    public event Action? Changed;

    /// <summary>For models without a picture; none when there is no such picture either.</summary>
    public string? FailedSprite { get; init; }

    /// <summary>The pictures that ship with the application.</summary>
    public static ImageLibrarySo LoadShipped()
    {
        var folder = Path.Combine(FileUtil.ShippedFolder, "DiveComputers");
        var library = new ImageLibrarySo { FailedSprite = Path.Combine(folder, DiveComputersConstId.CorvaneDevice + ".png") };
        foreach (var model in DiveComputerModels.All) library.Upsert(model.Name, Path.Combine(folder, model.Name + ".png"));
        return library;
    }

    public string? Get(string? id) => _runtimeSpriteList.TryGetValue(id.ToMinComparable(), out var picture) ? picture : FailedSprite;

    /// <summary>As <see cref="Get"/>, for a name as a dive computer or the diver wrote it.</summary>
    public string? GetByModelName(string? modelName) => Get(Decoration().Replace(modelName ?? "", ""));

    public bool Has(string? id) => _runtimeSpriteList.GetValueOrDefault(id.ToMinComparable()) is not null;

    public void Upsert(string? id, string? picture)
    {
        _runtimeSpriteList[id.ToMinComparable()] = picture;
        Changed.Raise();
    }

    [GeneratedRegex(@"[^\w\.@-]")]
    private static partial Regex Decoration();
}
