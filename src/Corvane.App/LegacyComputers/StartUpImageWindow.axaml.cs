using Avalonia.Controls;
using Avalonia.Media.Imaging;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.App.LegacyComputers;

/// <summary>
/// The page on which the diver changes the picture that an older dive computer shows when it is turned on, or brings back the
/// original.
/// </summary>
public sealed partial class StartUpImageWindow : UserControl
{
    private ComputerOperations? _operations;

    public StartUpImageWindow() => InitializeComponent();

    /// <summary>Asks the dive computer first which kind of picture it takes.</summary>
    public async Task Init(ComputerOperations operations)
    {
        _operations = operations;
        UpdateImageButton.IsEnabled = BrowseButton.IsEnabled = false;
        BrowseButton.Click += (_, _) => _ = ApplicationDialogues.Guard(ChooseFile);
        UpdateImageButton.Click += (_, _) => _ = operations.SendPicture();
        RevertButton.Click += (_, _) => _ = operations.RevertPicture();
        await operations.AskForPictureFormat();
        BrowseButton.IsEnabled = true;
    }

    private async Task ChooseFile()
    {
        var desktop = Environment.GetFolderPath(Environment.SpecialFolder.DesktopDirectory);
        if (await MachinePorts.FileChoosers.OpenFiles(LocalizeHelper.Get("file/open_file"), [], several: false, desktop) is not [var path, ..]) return;
        UpdateImageButton.IsEnabled = false;
        using var picture = _operations!.PreparePicture(path);
        UpdateImageButton.IsEnabled = picture is not null;
        StartUpImageFileDescription.IsVisible = true;
        StartUpImageFileDescription.Text = picture is null ? LocalizeHelper.Get("dc_bt/no_picture") : LocalizeHelper.Format("dc_bt/f_selected_image_0", DisplayText.OneLine(path));
        StartUpImagePreview.Source = picture is null ? null : new Bitmap(DiveComputerImageProcessor.DEBUG_PNG_DATA_PATH);
    }
}
