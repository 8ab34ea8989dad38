namespace Corvane.LogBook.Uddf;

/// <summary>
/// The stops that a dive computer calls for. Some programs tell them at each point, others once in a while: a stop holds until
/// the next is told, but for less than the dive's usual pause between two. Silence for longer than that ends it.
/// </summary>
internal sealed class DecoStops(IReadOnlyList<waypointType> points)
{
    private readonly float _usualPause = GetUsualPause([.. points.Where(point => point.decostop.Count > 0).Select(point => point.divetime).OfType<float>()]);

    private waypointTypeDecostop? _stop;
    private float _told;

    /// <summary>The stop that the diver must make; asked for each point in turn.</summary>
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
