using System.Xml;
using System.Xml.Linq;

namespace Corvane.LogBook.Cloud;

/// <summary>Gets keys for the web token that a sign-in has brought.</summary>
internal static class WebTokenExchange
{
    private static readonly TimeSpan KeysLast = TimeSpan.FromHours(12);

    /// <summary>What the service says of a token that no longer is any good. Anything else may be better the next time.</summary>
    private static readonly string[] Refusals = ["ExpiredTokenException", "InvalidIdentityToken", "IDPRejectedClaim"];

    public static async Task<Renewal> Exchange(CloudDeployment deployment, string role, string webToken, CancellationToken cancellation)
    {
        var form = new FormUrlEncodedContent(new Dictionary<string, string>
        {
            ["Action"] = "AssumeRoleWithWebIdentity",
            ["Version"] = "2011-06-15",
            ["RoleArn"] = role,
            ["RoleSessionName"] = "Corvane_Cloud",
            ["WebIdentityToken"] = webToken,
            ["DurationSeconds"] = $"{KeysLast.TotalSeconds:0}",
        });
        var body = await form.ReadAsStringAsync(cancellation);
        var request = new CloudRequest(deployment.Tokens, "application/x-www-form-urlencoded", body)
        {
            // Signing in ends with it.
            LongestSilence = CloudRequest.LongestSilenceForDiver,
        };
        var answer = await request.Send(cancellation: cancellation);
        return answer.IsAnswered ? new(Read(answer.Text), answer) : new(null, answer);
    }

    public static bool IsTokenRefused(CloudAnswer answer) => answer.Outcome == CallOutcome.Refused && Refusals.Contains(answer.ErrorType);

    /// <summary>None when there are no keys in the answer.</summary>
    private static TemporaryCredentials? Read(string xml)
    {
        try
        {
            using var reader = XmlReader.Create(new StringReader(xml), new() { DtdProcessing = DtdProcessing.Prohibit });
            var keys = XDocument.Load(reader).Descendants().FirstOrDefault(element => element.Name.LocalName == "Credentials")?
                .Elements().ToDictionary(element => element.Name.LocalName, element => element.Value);
            return keys is null ? null : new(keys["AccessKeyId"], keys["SecretAccessKey"], keys["SessionToken"], XmlConvert.ToDateTime(keys["Expiration"], XmlDateTimeSerializationMode.Utc));
        }
        catch (Exception ex) when (ex is XmlException or FormatException or KeyNotFoundException or ArgumentException)
        {
            return null;
        }
    }
}
