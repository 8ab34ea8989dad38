/*
 * Tells whether a dive computer is away, in reach or connected.
 */
namespace Corvane.LogBook.DiveComputers;

public enum DiveComputerState
{
    NotDetected = 0,

    /// <summary>In reach.</summary>
    Detected = 1,

    Connected = 2,
}
