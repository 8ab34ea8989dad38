namespace Corvane.LogBook.DiveComputers;

/// <summary>What an automatic connection of a dive computer can count on.</summary>
public enum AutoConnectionState
{
    /// <summary>It is connected as soon as it is in reach.</summary>
    Welcome,

    /// <summary>It is tried again now and then, and nobody is told.</summary>
    Refuses,

    /// <summary>It has forgotten its pairing. It is tried again like one that refuses, and a connection by the diver pairs it anew.</summary>
    Forgotten,

    /// <summary>The diver has disconnected it. It is left alone until it has been out of reach.</summary>
    SentAway,

    /// <summary>It has asked for a PIN, and would again. It is left alone until the diver connects it.</summary>
    NeedsPin,
}
