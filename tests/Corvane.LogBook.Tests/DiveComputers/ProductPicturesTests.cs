using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class ProductPicturesTests : IDisposable
{
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly TemporaryFolder _folder = new();
    private readonly FileServer _server = new();
    private readonly ImageLibrarySo _library = ImageLibrarySo.LoadShipped();

    public ProductPicturesTests() => PersistentData.Folder = _folder.Path;

    public void Dispose()
    {
        _server.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void Every_model_has_a_picture_of_its_own()
    {
        var pictures = DiveComputerModels.All.Select(model => File.ReadAllBytes(_library.GetByModelName(model.Name)!)).ToArray();
        Assert.All(pictures, picture => PictureFile.Decode(picture)!.Dispose());
        Assert.Equal(pictures.Length, pictures.DistinctBy(Convert.ToHexString).Count());
        Assert.Equal(_library.Get("varrow2"), _library.GetByModelName(" VARROW (2)"));
        Assert.Equal(_library.FailedSprite, _library.GetByModelName(null));
    }

    [Fact]
    public async Task Pictures_of_new_models_are_fetched_once()
    {
        var (first, second) = (File.ReadAllBytes(_library.Get("Hessik")!), File.ReadAllBytes(_library.Get("OVIK")!));
        (_server.Files["/dc/1.png?v=2"], _server.Files["/dc/2.png"], _server.Files["/dc/broken.png"]) = (first, second, [1, 2, 3]);
        var models = Models(("Orrin", "dc/1.png?v=2"), ("Sorrel", "dc/2.png"), ("Tansy", "dc/broken.png"), ("Yarrow", "dc/missing.png"), ("Hessik", "dc/hessik.png"), ("Nameless", null));

        await DCImageLibOnlineResourceUpdater.DownloadAndUpdateSessionImageLibrary(_library, models);

        Assert.Equal(first, File.ReadAllBytes(_library.Get("Orrin")!));
        Assert.Equal(second, File.ReadAllBytes(_library.Get("Sorrel")!));
        Assert.Equal([_library.FailedSprite, _library.FailedSprite, _library.FailedSprite], new[] { "Tansy", "Yarrow", "Nameless" }.Select(_library.Get));

        // The next start only asks for what it doesn't have.
        _server.Requests.Clear();
        var next = ImageLibrarySo.LoadShipped();
        await DCImageLibOnlineResourceUpdater.DownloadAndUpdateSessionImageLibrary(next, models);
        Assert.Equal(["/dc/broken.png", "/dc/missing.png"], _server.Requests.Order());
        Assert.Equal(_library.Get("Orrin"), next.Get("Orrin"));
    }

    private FirmwareProductSupportData Models(params (string Name, string? Picture)[] models)
        => new(models.Select(model => KeyValuePair.Create(model.Name, new FirmwareDataInfo { ProductName = model.Name, ImageURL = model.Picture is null ? null : _server.Address + model.Picture })));
}
