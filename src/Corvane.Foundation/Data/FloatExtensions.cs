namespace Corvane.Foundation;

public static class FloatExtensions
{
    /// <summary>A fraction as whole percent, halves to even: 0.205 is 20 and 0.215 is 22.</summary>
    public static int ToIntPercent(this float value) => (int)MathF.Round(value * 100f);
}
