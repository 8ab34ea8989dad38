namespace Corvane.LogBook.Partner;

/// <summary>Whether a dive has been sent to the partner.</summary>
public sealed class MetaState
{
    public int AveloExported { get; set; }
}
