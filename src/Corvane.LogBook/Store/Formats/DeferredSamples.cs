using System.Collections;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A dive's samples that are read when somebody first asks for them.</summary>
internal sealed class DeferredSamples(Func<IReadOnlyList<DiveLogSample>> read) : IReadOnlyList<DiveLogSample>
{
    private readonly Lazy<IReadOnlyList<DiveLogSample>> _samples = new(read);

    public int Count => _samples.Value.Count;

    public DiveLogSample this[int index] => _samples.Value[index];

    public IEnumerator<DiveLogSample> GetEnumerator() => _samples.Value.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
