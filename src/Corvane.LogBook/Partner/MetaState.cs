namespace Corvane.LogBook.Partner;

/// <summary>What became of a dive outside the log book.</summary>
public sealed class MetaState
{
    public int AveloExported { get; set; }
}
