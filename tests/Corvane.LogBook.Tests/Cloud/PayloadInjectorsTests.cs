/*
 * Checks how the injectors put members into a JSON payload as text: each goes directly behind the
 * opening brace, and a word already in the payload can keep a member out.
 */
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public class PayloadInjectorsTests
{
    [Fact]
    public void What_the_cloud_is_told_of_the_installation_stands_before_the_rest_the_last_first()
    {
        using var settings = new FreshSettings();
        var payload = PayloadInjectors.InjectNetVersion(PayloadInjectors.InjectBasics("""{"a":1}"""), 2);
        Assert.Equal(
            $$"""
            {
              "netversion": 2,
              "deviceid": "{{CVCApp.DeviceUniqueIdentifier}}",
              "osversion": "{{CVCApp.OSVersion}}",
              "os": "{{CVCApp.Player}}",
              "appversion": "{{CVCApp.AppVersion}}","a":1}
            """.ReplaceLineEndings("\r\n"),
            payload);
    }

    [Fact]
    public void A_word_that_occurs_anywhere_counts_as_its_member_but_the_system_is_told_each_time()
    {
        var payload = PayloadInjectors.InjectBasics("""{"note":"my deviceid and appversion"}""");
        payload = PayloadInjectors.InjectResponseType(PayloadInjectors.InjectOs(payload), 3);
        // The words in the note count as the members, so neither is added. "os" is searched with
        // its quotes, which leaves out osversion, and occurs twice because InjectBasics and
        // InjectOs each add it.
        Assert.Equal((1, 1, 2, 1), (Count("deviceid"), Count("appversion"), Count("\"os\""), Count("\"responseType\": 3,")));

        int Count(string word) => payload.Split(word).Length - 1;
    }
}
