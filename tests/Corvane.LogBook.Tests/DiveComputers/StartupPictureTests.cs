using System.Buffers.Binary;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;
using SkiaSharp;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class StartupPictureTests : IDisposable
{
    private const int Red = 0xF800, Green = 0x07E0, Blue = 0x001F, White = 0xFFFF;

    private readonly string _formerFolder = PersistentData.Folder;
    private readonly TemporaryFolder _folder = new();

    public StartupPictureTests() => PersistentData.Folder = _folder.Path;

    public void Dispose()
    {
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void A_picture_is_sent_by_columns_from_the_bottom_up()
    {
        var image = DiveComputerImageProcessor.GetUpdateImageFromTexture(FourColours())!;

        Assert.Equal(16 + 8 + 4, image.Length);
        Assert.Equal([Red, Blue, Green, White], Enumerable.Range(0, 4).Select(i => (int)BinaryPrimitives.ReadUInt16LittleEndian(image.AsSpan(16 + (2 * i)))));
        Assert.Null(DiveComputerImageProcessor.GetUpdateImageFromTexture([1, 2, 3]));
    }

    [Fact]
    public void A_picture_of_any_shape_fills_the_screen()
    {
        File.WriteAllBytes(_folder.File("picture.png"), FourColours());

        using (var seen = DiveComputerImageProcessor.GetUpdateImageForFile(_folder.File("picture.png"), [1, 0, 0, 0, 0, 2])) Assert.Equal((320, 240), (seen!.Width, seen.Height));

        var sent = File.ReadAllBytes(DiveComputerImageProcessor.IMAGE_DATA_PATH);
        Assert.Equal("00000002014000F00002581000000000", Convert.ToHexString(sent.AsSpan(0, 16)));
        Assert.Equal((Red, Red, Blue, Green, White), (Pixel(0, 0), Pixel(159, 119), Pixel(159, 120), Pixel(160, 119), Pixel(319, 239)));
        Assert.Equal(sent, DiveComputerImageProcessor.GetUpdateImageFromFile(_folder.File("picture.png")));

        int Pixel(int column, int rowFromBelow) => BinaryPrimitives.ReadUInt16LittleEndian(sent.AsSpan(16 + (2 * ((column * 240) + rowFromBelow))));
    }

    [Theory]
    [InlineData("missing.png", 1, 2)]
    [InlineData("text.png", 1, 2)]
    [InlineData("picture.png", 0, 2)]
    [InlineData("picture.png", 1, 1)]
    public void Without_a_picture_that_the_dive_computer_takes_nothing_is_left_to_be_sent(string file, byte answer, byte format)
    {
        File.WriteAllBytes(_folder.File("picture.png"), FourColours());
        File.WriteAllText(_folder.File("text.png"), "no picture");
        File.WriteAllText(DiveComputerImageProcessor.IMAGE_DATA_PATH, "a former one");

        Assert.Null(DiveComputerImageProcessor.GetUpdateImageForFile(_folder.File(file), [answer, 0, 0, 0, 0, format]));

        Assert.False(File.Exists(DiveComputerImageProcessor.IMAGE_DATA_PATH));
    }

    /// <summary>A camera notes as a number which sides of the scene the first row and column are.</summary>
    [Theory]
    [InlineData(1, "blue white red lime")]
    [InlineData(2, "white blue lime red")]
    [InlineData(3, "lime red white blue")]
    [InlineData(4, "red lime blue white")]
    [InlineData(5, "blue red white lime")]
    [InlineData(6, "red blue lime white")]
    [InlineData(7, "lime white red blue")]
    [InlineData(8, "white lime blue red")]
    public void A_photo_stands_upright_however_the_camera_was_held(byte orientation, string corners)
    {
        using var small = SKBitmap.Decode(FourColours());
        using var wide = small.Resize(new SKSizeI(64, 32), SKSamplingOptions.Default);
        var jpeg = wide.Encode(SKEncodedImageFormat.Jpeg, 100).ToArray();
        byte[] note = [0xFF, 0xE1, 0, 34, .. "Exif\0\0MM\0*\0\0\0\b\0\u0001\u0001\u0012\0\u0003\0\0\0\u0001\0"u8, orientation, 0, 0, 0, 0, 0, 0];
        using var photo = PictureFile.Decode([.. jpeg[..2], .. note, .. jpeg[2..]])!;

        Assert.Equal(orientation > 4 ? (32, 64) : (64, 32), (photo.Width, photo.Height));
        var (right, bottom) = (photo.Width - 5, photo.Height - 5);
        Assert.Equal(corners, string.Join(' ', new[] { photo.GetPixel(4, 4), photo.GetPixel(right, 4), photo.GetPixel(4, bottom), photo.GetPixel(right, bottom) }.Select(Name)));

        static string Name(SKColor colour) => (colour.Red > 128, colour.Green > 128, colour.Blue > 128) switch
        {
            (true, true, true) => "white",
            (true, _, _) => "red",
            (_, true, _) => "lime",
            _ => "blue",
        };
    }

    /// <summary>Blue and white above red and green.</summary>
    private static byte[] FourColours()
    {
        using var picture = new SKBitmap(2, 2) { Pixels = [SKColors.Blue, SKColors.White, SKColors.Red, SKColors.Lime] };
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }
}
