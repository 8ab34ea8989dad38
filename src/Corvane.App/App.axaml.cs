/*
 * Loads the application's XAML; its static constructor starts two app-wide followers before the
 * first instance exists.
 */
using Avalonia;
using Avalonia.Markup.Xaml;
using Corvane.App.Widgets;

namespace Corvane.App;

public sealed class CorvaneApplication : Application
{
    static CorvaneApplication()
    {
        WrittenDirection.Follow();
        MarkedWord.Follow();
    }

    public override void Initialize() => AvaloniaXamlLoader.Load(this);
}
