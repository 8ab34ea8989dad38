using Avalonia;
using Avalonia.Markup.Xaml;

namespace Corvane.App;

public sealed class CorvaneApplication : Application
{
    public override void Initialize() => AvaloniaXamlLoader.Load(this);
}
