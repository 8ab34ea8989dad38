/*
 * Reads the type and time of one logged event from its raw bytes, and turns a type number into a
 * name for display. The lookup is static and takes the number alone, so it needs no event object.
 */
using Corvane.Dives.CoreParserUtilities;

namespace Corvane.Dives;

/// <summary>An event that a dive computer noted in its log: type in byte 1, Unix seconds in bytes 4 to 7.</summary>
public sealed class InfoEvent(byte[] bytes)
{
    /// <summary>
    /// The position is the event type, so the order is fixed: 0 gives "Error" and 11 gives "Start
    /// Dive". An entry put in or taken out shifts the names of all types after it.
    /// </summary>
    private static readonly string[] Names =
    [
        "Error", "Error Ack", "Error Clear", "AnimalPP02 Calibration", "Reset to Defaults", "Begin Firmware Update",
        "End Firmware Update*", "Time Change", "Clear Dive Log*", "Set Static Error", "Clear Static Error", "Start Dive",
        "Deco Conversion Change", "Liability message skipped", "Battery Changed", "Tissues Cleared", "Tissues Restored",
        "Auto Turn On", "Solenoid Fired*", "Gas Edited", "Log Already Open", "Continuation Dive", "Compass Mark",
        "Manually Turn Off", "Automatic Turn Off", "Wireless AI sensor 0", "Wireless AI sensor 1", "Gas Time Remain(GTR)",
        "rMS", "CO2 Reading", "O2 Temp Reading", "USER INFO SET", "USER INFO ACK", "WARNING SET", "WARNING CLEAR",
        "WARNING ACK", "SYSERROR SET", "SYSERROR ACK", "Tag Log", "Time Zone Change", "Daylight Saving Change",
        "Freedive Alert", "Device Mode Change", "Display Fault", "Internal Pressure",
    ];

    /// <summary>
    /// Read from the array at each call, whereas TimeStamp is worked out once at construction.
    /// </summary>
    public uint EventType => bytes[1];

    /// <summary>
    /// The result is marked as UTC, since AddSeconds keeps the kind of UnixEpoch.
    /// </summary>
    public DateTime TimeStamp { get; } = DateTime.UnixEpoch.AddSeconds(ParsingUtil.ParseQuad(bytes, 4));

    /// <summary>
    /// A type past the end of the table gives the abbreviation and no exception; being unsigned, it
    /// can't be negative.
    /// </summary>
    public static string TypeToFriendlyName(uint eventType)
        => eventType < Names.Length ? Names[eventType] : LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");
}
