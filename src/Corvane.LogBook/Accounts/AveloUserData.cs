namespace Corvane.LogBook.Accounts;

/// <summary>The diver's agreement with the partner service, and how far their dives have been sent to it.</summary>
public sealed class AveloUserData
{
    public ConsentRecord ConsentRecord { get; set; } = new();

    /// <summary>Highest dive number sent, by the dive computer's serial number in hexadecimal.</summary>
    public Dictionary<string, uint> SentDivesTracker { get; set; } = [];

    public byte[]? AveloTokenSigningKey { get; set; }
}
