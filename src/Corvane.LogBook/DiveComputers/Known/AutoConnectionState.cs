namespace Corvane.LogBook.DiveComputers;

/// <summary>What an automatic connection of a dive computer can count on.</summary>
public enum AutoConnectionState
{
    /// <summary>It is connected as soon as it is in reach.</summary>
    Welcome,

    /// <summary>It is tried again now and then, and nobody is told.</summary>
    Refuses,

    /// <summary>The diver has disconnected it. It is left alone until it has been out of reach.</summary>
    SentAway,

    /// <summary>It has to be paired anew, for which the diver has to be there.</summary>
    NeedsPin,
}
