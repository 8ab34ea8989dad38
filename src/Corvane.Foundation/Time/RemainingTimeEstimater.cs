namespace Corvane.Foundation;

/// <summary>Estimates how long an operation still takes from its last 100 reports of progress.</summary>
public sealed class RemainingTimeEstimater
{
    private const int FewestSamples = 5;
    private const int MostSamples = 100;

    private readonly Queue<(DateTime Time, double Percent)> _samples = new();

    public void AddDataPoint(double percentComplete, DateTime whenItOccurred)
    {
        _samples.Enqueue((whenItOccurred, percentComplete));
        if (_samples.Count > MostSamples) _samples.Dequeue();
    }

    /// <summary>Whole seconds; <see cref="TimeSpan.MaxValue"/> while there is no estimate.</summary>
    public TimeSpan GetEta()
    {
        if (_samples.Count < FewestSamples) return TimeSpan.MaxValue;
        var (first, last) = (_samples.Peek(), _samples.Last());
        var progress = last.Percent - first.Percent;
        if (progress == 0) return TimeSpan.MaxValue;
        var secondsPerPercent = (last.Time - first.Time).TotalSeconds / progress;
        return TimeSpan.FromSeconds((int)((100 - last.Percent) * secondsPerPercent));
    }

    public void Clear() => _samples.Clear();
}
