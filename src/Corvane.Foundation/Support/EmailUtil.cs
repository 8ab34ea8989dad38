using System.Globalization;
using System.Net.Mail;
using System.Runtime.InteropServices;
using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>Mail drafts to support, opened in the diver's own mail program with the details of the system attached.</summary>
public static partial class EmailUtil
{
    /// <summary>No mail draft opens when its address, which holds all its text, has so many characters.</summary>
    private static readonly int LongestAddress = OperatingSystem.IsWindows() ? 2_000 : 100_000;

    /// <summary>When the mail gets too long, the <paramref name="body"/> is cut off and not the details of the system.</summary>
    public static Task OpenEmailSupport(string body)
    {
        const string subject = "Corvane Support";
        var details = $"\n\n\nSystem Properties\n{GetSystemInfoPropertiesJson()}\n\n\n{LocalizeHelper.Get("support/email_support_footer")}\n";
        while (body.Length > 0 && ComposeUrl(UrlSource.SupportEmail, subject, body + details).Length >= LongestAddress) body = body[..(body.Length * 9 / 10)];
        return SendEmail(UrlSource.SupportEmail, subject, body + details);
    }

    public static Task SendExceptionEmail(Exception ex, int errorCode, string logs)
        => OpenEmailSupport($"{LocalizeHelper.Get("support/critical_startup_email_header")}\nError[{errorCode}]\n-----\n{ex}\n\n{logs}\n");

    /// <summary>Ends when the mail program has opened, or the diver knows that there is none.</summary>
    public static async Task SendEmail(string toAddress, string subject, string body)
    {
        if (await MachinePorts.AddressOpener.Open(ComposeUrl(toAddress, subject, body))) return;
        await MachinePorts.Dialogs.Show(new Alert(LocalizeHelper.Format("support/f_no_mail_program_0", toAddress), "common/error", AlertIcon.Error));
    }

    public static string ComposeUrl(string toAddress, string subject, string body)
        => $"mailto:{toAddress}?subject={MyEscapeUrl(subject)}&body={MyEscapeUrl(ConvertNewLines(body))}";

    /// <summary>Never turns a blank into a plus sign, which mail programs would show as it is.</summary>
    public static string MyEscapeUrl(string url) => Uri.EscapeDataString(url);

    public static string ConvertNewLines(string text) => text.ReplaceLineEndings();

    public static string GetSystemInfoPropertiesJson()
    {
        var properties = new SortedDictionary<string, string>(StringComparer.CurrentCulture)
        {
            ["deviceModel"] = SystemInformation.DeviceModel.ToJson(),
            ["operatingSystem"] = SystemInformation.OperatingSystem.ToJson(),
            ["operatingSystemVersion"] = SystemInformation.OperatingSystemVersion,
            ["processorCount"] = Environment.ProcessorCount.ToJson(),
            ["processorType"] = RuntimeInformation.ProcessArchitecture.ToString().ToJson(),
            ["systemMemorySize"] = (GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20).ToJson(),
            ["Corvane Software Version"] = SystemInformation.ApplicationVersion,
            ["Corvane DeviceId"] = Settings.DeviceUniqueIdentifier,
        };
        return properties.ToJson(Formatting.Indented);
    }

    public static string GetContactUsAdditionaInformation() => string.Join(
        Environment.NewLine,
        $"Device Model-{SystemInformation.DeviceModel}",
        $"Operating System-{SystemInformation.OperatingSystem}",
        $"OS Version-{SystemInformation.OperatingSystemVersion}",
        $"Corvane Software Version-{SystemInformation.ApplicationVersion}",
        $"Corvane DeviceId-{Settings.DeviceUniqueIdentifier}");

    /// <summary>A name to greet the owner of an address with: "john.doe_2@…" becomes "John Doe".</summary>
    public static string GenerateDisplayNameFromEmail(string email)
    {
        var at = email.IndexOf('@', StringComparison.Ordinal);
        return at < 0 ? email : CultureInfo.CurrentCulture.TextInfo.ToTitleCase(NoLetters().Replace(email[..at], " ").Trim());
    }

    /// <summary>Whether this is one address and nothing else, such as a name before it.</summary>
    public static bool IsAddress(string text) => MailAddress.TryCreate(text, out var address) && address.Address == text;

    [GeneratedRegex(@"\P{L}+")]
    private static partial Regex NoLetters();
}
