using Avalonia;
using Avalonia.Headless;
using Corvane.App.Tests;

[assembly: AvaloniaTestApplication(typeof(TestApplication))]

namespace Corvane.App.Tests;

/// <summary>The application without a screen, drawing real pictures.</summary>
public static class TestApplication
{
    public static AppBuilder BuildAvaloniaApp()
        => AppBuilder.Configure<CorvaneApplication>()
            .UseSkia()
            .UseHarfBuzz()
            .WithInterFont()
            .UseHeadless(new AvaloniaHeadlessPlatformOptions { UseHeadlessDrawing = false });
}
