using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>Names that the diver gave and that stand outside the dive.</summary>
public sealed class DiveNames
{
    /// <summary>The diver's name for the dive computer with this serial number, written as in <see cref="DiveLogDetails.SerialNumber"/>.</summary>
    public Func<string, string?> Computer { get; set; } = _ => null;

    /// <summary>The name of the dive computer, or else its model, with the serial number in brackets.</summary>
    internal string DescribeComputer(DiveLog dive)
    {
        var serial = dive.DiveLogDetails.SerialNumber ?? "";
        var computer = Computer(serial) is { Length: > 0 } name ? name : DiveLogProductUtil.FriendlyProductName(dive.FinalLog);
        return DisplayText.Beginning(computer) + (serial.Length > 0 ? $" ({DisplayText.Beginning(serial)})" : "");
    }
}
