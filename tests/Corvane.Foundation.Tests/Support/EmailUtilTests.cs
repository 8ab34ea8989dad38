/*
 * Tests the mailto addresses that EmailUtil builds: their escaping, their length limit and the
 * system details they carry. ScriptedPorts collects the addresses handed over for opening, so the
 * tests can take them apart again.
 */
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.Foundation.Tests;

public class EmailUtilTests
{
    [Fact]
    public void Blanks_plus_signs_and_every_kind_of_line_break_reach_the_mail_program_unharmed()
    {
        // This is %0D%0A on Windows and %0A elsewhere. The pair \r\n must become one break, not
        // two.
        var lineBreak = Uri.EscapeDataString(Environment.NewLine);
        Assert.Equal(
            $"mailto:help@corvane.example?subject=1%20%2B%201&body=a{lineBreak}b{lineBreak}c{lineBreak}d%26e",
            EmailUtil.ComposeUrl("help@corvane.example", "1 + 1", "a\r\nb\rc\nd&e"));
    }

    /// <summary>
    /// Dots, underscores and hyphens part the words, digits vanish, and each word gets a capital.
    /// Text without an at sign stays as it is.
    /// </summary>
    [Theory]
    [InlineData("john.doe_2@mail.example", "John Doe")]
    [InlineData("ANNA@mail.example", "ANNA")]
    [InlineData("jörg-müller@mail.example", "Jörg Müller")]
    [InlineData("no address", "no address")]
    [InlineData("42@mail.example", "")]
    public void A_name_is_made_of_the_letters_before_the_at_sign(string address, string name)
        => Assert.Equal(name, EmailUtil.GenerateDisplayNameFromEmail(address));

    /// <summary>Windows opens no address of 2,000 characters, and Linux none of 131,072.</summary>
    [Theory]
    [InlineData(500, 9_500, 11_000)]
    [InlineData(10_000, 85_000, 99_999)]
    public void A_report_that_is_too_long_for_the_system_gives_way_to_its_details(int words, int shortest, int longest)
    {
        using var ports = new ScriptedPorts();
        // Each word takes 18 characters once escaped, as ö and ß need six each. 500 words make
        // 9,000, and 10,000 make 180,000, which has to be cut.
        EmailUtil.SendExceptionEmail(new InvalidOperationException(string.Concat(Enumerable.Repeat("Größe ", words))), 7, "");
        var address = Assert.Single(ports.Addresses);
        Assert.InRange(address.Length, OperatingSystem.IsWindows() ? 1700 : shortest, OperatingSystem.IsWindows() ? 1999 : longest);
        // The footer must survive whole, so the cut falls before it.
        Assert.EndsWith(EmailUtil.MyEscapeUrl(EmailUtil.ConvertNewLines($"{LocalizeHelper.Get("support/email_support_footer")}\n")), address);
    }

    [Fact]
    public void Support_learns_of_the_system_and_not_whose_it_is()
    {
        using var settings = new FreshSettings();
        using var ports = new ScriptedPorts();
        EmailUtil.OpenEmailSupport("It broke.");

        var mail = Uri.UnescapeDataString(Assert.Single(ports.Addresses)).ReplaceLineEndings("\n");
        Assert.StartsWith("mailto:support@corvane.example?subject=Corvane Support&body=It broke.\n\n\nSystem Properties\n{", mail);
        Assert.EndsWith($"}}\n\n\n{LocalizeHelper.Get("support/email_support_footer")}\n", mail);
        // The JSON runs from the first brace to the last, between the message and the footer.
        var details = JObject.Parse(mail[mail.IndexOf('{')..(mail.LastIndexOf('}') + 1)]);
        Assert.Equal(Settings.DeviceUniqueIdentifier, details["Corvane DeviceId"]);
        // The properties are listed in sorted order.
        Assert.Equal(details.Properties().Select(property => property.Name).Order(), details.Properties().Select(property => property.Name));
        Assert.DoesNotContain(Environment.MachineName, details.ToString());
        Assert.Equal(5, EmailUtil.GetContactUsAdditionaInformation().Split(Environment.NewLine).Length);
    }
}
