using Avalonia.Media;

namespace Corvane.App.Theme;

public static class Typography
{
    /// <summary>Digits of one width, which align. The name "tnum" in a layout means the same, but Avalonia takes 20 ms before it can read it.</summary>
    public static FontFeatureCollection EvenDigits { get; } = [new() { Tag = "tnum", Value = 1, End = -1 }];
}
