/*
 * Holds the two texts that XMLNode.UpdateTimestamp stores in ReliableTime, depending on whether
 * the clock offset is other than 0.
 */
namespace Corvane.Dives;

public static class XMLConstants
{
    public const string RELIABLE_TRUE = "true";
    public const string RELIABLE_FALSE = "false";
}
