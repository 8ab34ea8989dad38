namespace Corvane.LogBook.Map;

/// <summary>In which order a grid is filled, so that the diver sees the middle first.</summary>
public static class MathHelper
{
    /// <summary>The cells of a grid, ring by ring around the one in the middle.</summary>
    public static IEnumerable<(int X, int Y)> GetSpiralFromCenter(int startX, int startY, int width, int height)
    {
        var (centerX, centerY) = (startX + width / 2, startY + height / 2);
        return Enumerable.Range(0, Math.Max(width, height) / 2 + 1)
            .SelectMany(ring => GetRing(centerX, centerY, ring))
            .Where(cell => cell.X >= startX && cell.X < startX + width && cell.Y >= startY && cell.Y < startY + height);
    }

    /// <summary>The cells of one ring: its northern and southern side first, each from its middle to the corners.</summary>
    private static IEnumerable<(int X, int Y)> GetRing(int x, int y, int radius)
    {
        if (radius == 0) return [(x, y)];
        return GetSteps(radius).SelectMany(step => new[] { (x + step, y - radius), (x + step, y + radius) })
            .Concat(GetSteps(radius - 1).SelectMany(step => new[] { (x - radius, y + step), (x + radius, y + step) }));
    }

    /// <summary>0, 1, -1, 2, -2 …</summary>
    private static IEnumerable<int> GetSteps(int most)
    {
        yield return 0;
        for (var step = 1; step <= most; step++)
        {
            yield return step;
            yield return -step;
        }
    }
}
