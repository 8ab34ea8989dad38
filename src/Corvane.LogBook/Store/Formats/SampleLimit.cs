namespace Corvane.LogBook.Store;

/// <summary>Refuses dives from elsewhere that are longer than any. Those that are stored already stay.</summary>
internal static class SampleLimit
{
    /// <summary>Two days at one a second. A small file may hold the same sample millions of times, and each takes memory again at every start.</summary>
    public const int MostSamples = 200_000;

    public static void Check(int samples)
    {
        if (samples > MostSamples) throw new DiveTooLongException();
    }
}
