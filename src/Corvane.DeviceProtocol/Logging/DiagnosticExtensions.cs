/*
 * Turns bytes into hexadecimal text for the link's log lines.
 */
namespace Corvane.DeviceProtocol;

public static class DiagnosticExtensions
{
    /// <summary>Such as "0A-FF-C0".</summary>
    public static string ToHexString(this byte[] bytes) => BitConverter.ToString(bytes);
}
