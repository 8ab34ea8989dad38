using System.Diagnostics;
using System.Runtime.Versioning;
using System.Text.RegularExpressions;
using Microsoft.Win32;

namespace Corvane.App.Machine;

/// <summary>
/// Registers this program, with its data folder, as the one that opens links of a certain scheme: in the user's part of the registry,
/// or in a desktop entry. On macOS only an application bundle can do so.
/// </summary>
public sealed partial class LinkScheme : ILinkScheme
{
    public async Task<bool> Register(string scheme)
    {
        try
        {
            string[] program = [.. MachinePorts.OwnProgram, "--data", PersistentData.Folder];
            if (OperatingSystem.IsWindows()) RegisterOnWindows(scheme, program);
            else if (OperatingSystem.IsLinux()) await RegisterOnLinux(scheme, program);
            else return false;
            return true;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Links with {scheme} will not lead here: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    }

    /// <summary>Writes the desktop entry. A link becomes one argument, whatever characters are in it.</summary>
    public static string DescribeForLinux(string scheme, IEnumerable<string> program) => $"""
        [Desktop Entry]
        Type=Application
        Name=Corvane
        Exec={string.Join(' ', program.Select(Quote))} %u
        NoDisplay=true
        Terminal=false
        MimeType=x-scheme-handler/{scheme};

        """;

    [SupportedOSPlatform("windows")]
    private static void RegisterOnWindows(string scheme, IEnumerable<string> program)
    {
        using var key = Registry.CurrentUser.CreateSubKey(@"Software\Classes\" + scheme);
        key.SetValue("", "URL:Corvane");
        key.SetValue("URL Protocol", "");
        using var command = key.CreateSubKey(@"shell\open\command");
        // A file name has no quotes, but a backslash at its end would escape the quote behind it, and so is doubled.
        command.SetValue("", string.Join(' ', program.Append("%1").Select(part => part.EndsWith('\\') ? $"\"{part}\\\"" : $"\"{part}\"")));
    }

    private static async Task RegisterOnLinux(string scheme, IEnumerable<string> program)
    {
        var name = $"corvane-{scheme}.desktop";
        var folder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "applications");
        Directory.CreateDirectory(folder);
        WholeFile.WriteText(Path.Combine(folder, name), DescribeForLinux(scheme, program));
        using var process = Process.Start("xdg-mime", ["default", name, "x-scheme-handler/" + scheme]);
        await process.WaitForExitAsync();
        if (process.ExitCode != 0) throw new InvalidOperationException($"xdg-mime ends with {process.ExitCode}.");
    }

    /// <summary>
    /// Quotes an argument as a desktop entry wants it: once for the command line, once more for the text of the entry. Some programs
    /// that read the entry don't understand quotes, so there are none without need.
    /// </summary>
    private static string Quote(string part) => Plain().IsMatch(part)
        ? part
        : $"\"{Special().Replace(part, @"\$0").Replace("%", "%%", StringComparison.Ordinal).Replace(@"\", @"\\", StringComparison.Ordinal)}\"";

    [GeneratedRegex(@"^[\w./+-]+$")]
    private static partial Regex Plain();

    [GeneratedRegex("""["`$\\]""")]
    private static partial Regex Special();
}
