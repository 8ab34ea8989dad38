using System.Diagnostics;
using System.Runtime.Versioning;
using System.Text.RegularExpressions;
using Microsoft.Win32;

namespace Corvane.App.Machine;

/// <summary>
/// Names this program, with its data folder, as the one for links of a kind: in the user's part of the registry, or in a desktop
/// entry. On macOS only an application bundle can have links.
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

    /// <summary>What stands in the desktop entry. A link becomes one argument, whatever is in it.</summary>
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
        // A file name has no quotes, but a single backslash at its end would take the one behind it for a letter.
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
    /// As a desktop entry wants it: once for the command line, once more for the text of the entry. Some programs that read it
    /// know no quotes, so there are none without need.
    /// </summary>
    private static string Quote(string part) => Plain().IsMatch(part)
        ? part
        : $"\"{Special().Replace(part, @"\$0").Replace("%", "%%", StringComparison.Ordinal).Replace(@"\", @"\\", StringComparison.Ordinal)}\"";

    [GeneratedRegex(@"^[\w./+-]+$")]
    private static partial Regex Plain();

    [GeneratedRegex("""["`$\\]""")]
    private static partial Regex Special();
}
