/*
 * Opens a cropper in a frame, waits for the diver and returns the chosen part as PNG bytes. Show
 * is the way in: it sets the size of the capture, opens the frame and then awaits one completion
 * source per cropper. The capture button or the closing of the frame completes it, whichever comes
 * first. Until then the load buttons can put one picture after another into the area.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media.Imaging;
using Avalonia.Platform;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.Widgets;

/// <summary>Lets the diver choose a picture and cut out the part to use.</summary>
public sealed partial class ImageCropperTextureView : UserControl
{
    private static readonly string[] PictureFiles = ["png", "jpg", "jpeg", "bmp", "gif", "webp"];

    private readonly TaskCompletionSource<Bitmap?> _captured = new();

    public ImageCropperTextureView()
    {
        InitializeComponent();
        LoadButton.Click += (_, _) => _ = ApplicationDialogues.Guard(ChoosePicture);
        OtherButton.Click += (_, _) => _ = ApplicationDialogues.Guard(ChoosePicture);
        CaptureButton.Click += (_, _) => _captured.TrySetResult(Area.Capture());
    }

    /// <summary>The part that the diver cut out, <paramref name="width"/> times <paramref name="height"/> pixels, as PNG; none when the cropper was closed.</summary>
    public static async Task<byte[]?> Show(FrameController frames, int width, int height)
    {
        if (!FrameInstantiator.TryLoad<ImageCropperTextureView>("FAB_Frame_Mobile_ImageCropper", out var frame, out var cropper)) return null;
        cropper.Area.CaptureSize = new PixelSize(width, height);
        // The first result counts: should closing the frame after a capture run this too,
        // TrySetResult changes nothing and the captured picture is kept.
        frame.OnClosed += () => cropper._captured.TrySetResult(null);
        frames.Open(frame);
        using var picture = await cropper._captured.Task;
        frames.Close(frame);
        if (picture is null) return null;
        using var png = new MemoryStream();
        picture.Save(png, PngBitmapEncoderOptions.Default);
        return png.ToArray();
    }

    public async Task LoadImage(string path)
    {
        try
        {
            // Decoding runs on the thread pool, so a big picture doesn't hold up the window. The
            // area is assigned only when decoding succeeds, so after a failure the previous
            // picture stays.
            Area.Picture = await Task.Run(() =>
            {
                // A null from the loader becomes an exception, so that it ends in the same log
                // line and alert as other failures.
                using var picture = DiveComputerImageProcessor.LoadImageFromFile(path) ?? throw new InvalidDataException($"{path} is no picture, or too large.");
                return new Bitmap(PixelFormat.Bgra8888, AlphaFormat.Unpremul, picture.GetPixels(), new(picture.Width, picture.Height), new(96, 96), picture.RowBytes);
            });
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Failed to convert bytes to texture: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            await MachinePorts.Dialogs.Show(new Alert("widgets/picture_unreadable", "common/error", AlertIcon.Error));
        }
    }

    private async Task ChoosePicture()
    {
        var chosen = await CVCFileBrowser.OpenFilePanelAsync(null, "widgets/choose_picture", PictureFiles, "widgets/pictures");
        if (!chosen.IsCanceled) await LoadImage(chosen.Path);
    }
}
