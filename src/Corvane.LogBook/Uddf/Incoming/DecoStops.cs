namespace Corvane.LogBook.Uddf;

/// <summary>
/// The stops that a dive computer calls for. Some programs write them at each point, others only once in a while. So a stop holds
/// until the next is written, but ends when that takes as long as the dive's usual pause between two.
/// </summary>
internal sealed class DecoStops(IReadOnlyList<waypointType> points)
{
    private readonly float _usualPause = GetUsualPause([.. points.Where(point => point.decostop.Count > 0).Select(point => point.divetime).OfType<float>()]);

    private waypointTypeDecostop? _stop;
    private float _told;

    /// <summary>The stop that the diver must make at this point. To be called for all points in order.</summary>
    public waypointTypeDecostop? FindMandatory(waypointType point, float time)
    {
        if (point.decostop.Count > 0) (_stop, _told) = (point.decostop.FirstOrDefault(stop => stop.kind == waypointTypeDecostopKind.mandatory), time);
        else if (time - _told >= _usualPause) _stop = null;
        return _stop;
    }

    private static float GetUsualPause(float[] told)
    {
        float[] pauses = [.. told.Zip(told.Skip(1), (one, next) => next - one).Order()];
        return pauses.Length == 0 ? 0 : pauses[pauses.Length / 2];
    }
}
