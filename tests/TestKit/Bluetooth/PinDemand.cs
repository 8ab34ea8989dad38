namespace Corvane.TestKit;

/// <summary>How a dive computer wants to be paired.</summary>
/// <param name="Pin">Empty when it has none.</param>
public sealed record PinDemand(string Pin)
{
    /// <summary>What the agent is asked for it.</summary>
    public string Question { get; init; } = "RequestPasskey";

    /// <summary>Only when it is written to, not when it is subscribed to.</summary>
    public bool IsForWriting { get; init; }

    /// <summary>Seconds from the connection until it asks by itself. None when it doesn't.</summary>
    public double? AsksAfter { get; init; }
}
