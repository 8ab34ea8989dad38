using System.Runtime.InteropServices;
using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Media;
using Avalonia.Media.Imaging;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Widgets;

namespace Corvane.App.Tests.Widgets;

/// <summary>Every widget in its states: pictures to look at, and what must hold for all of them.</summary>
public class GalleryTests
{
    private static readonly Dictionary<string, Func<Control>> Pages = new()
    {
        ["standard-controls"] = () => new StandardControls(),
        ["popups"] = () => new Popups(),
        ["own-widgets"] = () => new OwnWidgets(),
        ["own-widgets-in-front"] = () => new OwnWidgets().WithWhatComesAndGoes(),
        ["texts"] = () => new Texts(),
        ["cropper"] = () => new ImageCropperTextureView(),
        ["cropper-with-picture"] = () =>
        {
            var cropper = new ImageCropperTextureView();
            cropper.FindControl<CropArea>("Area")!.Picture = CropAreaTests.TwoColours();
            cropper.FindControl<Slider>("AngleSlider")!.Value = 20;
            return cropper;
        },
    };

    public static TheoryData<string> Names => [.. Pages.Keys];

    [AvaloniaTheory]
    [MemberData(nameof(Names))]
    public void Picture_of(string page)
    {
        foreach (var (width, height, textSize) in new[] { (1280, 900, 0.65), (1024, 600, 0.4), (1920, 1080, 5.0) })
        {
            var window = Show(Pages[page](), width, height, textSize / 0.65);
            Picture.Save(window, FormattableString.Invariant($"{page}-{width}-{textSize}"));
            window.Close();
        }
    }

    [AvaloniaFact]
    public void Every_button_has_a_name_for_screen_readers()
    {
        var window = Show(new StackPanel { Children = { new OwnWidgets(), new ImageCropperTextureView() } }, 1280, 2000);
        var nameless = window.GetVisualDescendants().OfType<Button>()
            .Where(button => button.IsEffectivelyVisible && button.Focusable
                && string.IsNullOrWhiteSpace(AutomationProperties.GetName(button))
                && !button.GetVisualDescendants().OfType<TextBlock>().Any(text => !string.IsNullOrWhiteSpace(text.Inlines?.Text ?? text.Text)));
        Assert.Empty(nameless);
        window.Close();
    }

    [AvaloniaFact]
    public void Tab_reaches_the_controls_and_the_focus_is_always_seen()
    {
        var window = Show(new StandardControls(), 1280, 900);
        var reached = new List<Control>();
        var before = window.CaptureRenderedFrame()!;
        while (true)
        {
            window.Press(Key.Tab);
            if (window.FocusManager!.GetFocusedElement() is not Control focused || reached.Contains(focused)) break;
            reached.Add(focused);
            var now = window.CaptureRenderedFrame()!;
            var place = new Rect(focused.Bounds.Size).TransformToAABB(focused.TransformToVisual(window)!.Value);
            Assert.False(Pixels(before, place).SequenceEqual(Pixels(now, place)), $"{focused} shows no focus.");
            before = now;
        }

        Assert.InRange(reached.Count, 25, 45);
        window.Close();
    }

    private static Window Show(Control content, int width, int height, double scale = 1)
    {
        var scaled = new LayoutTransformControl { LayoutTransform = new ScaleTransform(scale, scale), Child = new Panel { Children = { content } } };
        var window = new Window { Width = width, Height = height, Content = scaled };
        window.Show();
        Dispatcher.UIThread.RunJobs();
        return window;
    }

    internal static byte[] Pixels(WriteableBitmap frame, Rect place)
    {
        var area = PixelRect.FromRect(place.Intersect(new Rect(frame.Size)), 1);
        var pixels = new byte[area.Width * area.Height * 4];
        var handle = GCHandle.Alloc(pixels, GCHandleType.Pinned);
        frame.CopyPixels(area, handle.AddrOfPinnedObject(), pixels.Length, area.Width * 4);
        handle.Free();
        return pixels;
    }
}
