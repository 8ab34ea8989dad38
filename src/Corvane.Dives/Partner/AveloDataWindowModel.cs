namespace Corvane.Dives;

/// <summary>A fixed number of the latest values, with their average.</summary>
public sealed class AveloDataWindowModel
{
    private readonly Queue<double> _values;
    private double _sum;

    public AveloDataWindowModel(int size, double defaultValue)
    {
        _values = new Queue<double>(Enumerable.Repeat(defaultValue, size));
        _sum = defaultValue * size;
        Newest = defaultValue;
    }

    /// <summary>Not a number when the window's size is 0.</summary>
    public double Average => _sum / _values.Count;

    public double Newest { get; private set; }

    public double Oldest => _values.TryPeek(out var oldest) ? oldest : 0;

    public void Push(double value)
    {
        _values.Enqueue(value);
        _sum += value - _values.Dequeue();
        Newest = value;
    }
}
