/*
 * Recomputes the AWS Signature Version 4 of a request with the secret issued for its access key,
 * and gives back the identity that the key belongs to. One overload takes the parts out of an
 * HttpRequest, the other does the work on plain values. The checks run in order: shape of the
 * header, key and session token, clock, signature, expiration. The first that fails throws a
 * Refusal, which a host such as ObjectHost turns into its answer.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace Corvane.TestKit;

/// <summary>Finds out who has signed a request, as the services do.</summary>
public static partial class SignatureCheck
{
    private static readonly TimeSpan WrongClock = TimeSpan.FromMinutes(5);

    /// <summary>Whose keys these are; empty for a guest's.</summary>
    /// <exception cref="Refusal">They are no good, or the signature isn't.</exception>
    public static string FindCaller(HttpRequest request, byte[] body, LocalCloud cloud) => FindCaller(
        request.Method,
        request.HttpContext.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget,
        request.Headers.ToDictionary(header => header.Key, header => header.Value.ToString().Trim()),
        body,
        cloud);

    /// <summary>For headers that came another way, such as in the address of a websocket.</summary>
    /// <param name="target">Path and query as they were sent.</param>
    public static string FindCaller(string method, string target, IReadOnlyDictionary<string, string> sent, byte[] body, LocalCloud cloud)
    {
        // The signed names may be written in another case than the headers that arrived. Without
        // this they would be looked up as empty, and the signature would differ.
        sent = sent.ToDictionary(header => header.Key, header => header.Value, StringComparer.OrdinalIgnoreCase);
        if (Authorization().Match(Sent("Authorization")) is not { Success: true } signed)
            throw new Refusal(403, "MissingAuthenticationTokenException", "Missing Authentication Token");
        var (key, date, region, service, names, signature) = (Part(1), Part(2), Part(3), Part(4), Part(5), Part(6));
        var issued = cloud.Keys.Find(key);
        if (issued is null || issued.Credentials.SessionToken != Sent("X-Amz-Security-Token"))
            throw new Refusal(403, "UnrecognizedClientException", "The security token included in the request is invalid.");

        var isObject = service == "s3";
        var amzDate = Sent("X-Amz-Date");
        // Both styles are needed to keep the time in UTC; a local time would be off from UtcNow by
        // the machine's zone.
        var time = DateTime.ParseExact(amzDate, "yyyyMMdd'T'HHmmss'Z'", CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal | DateTimeStyles.AssumeUniversal);
        // The limit holds in both directions: 4 minutes early or late passes, 6 is refused.
        if ((time - cloud.UtcNow).Duration() > WrongClock)
        {
            throw isObject
                ? new Refusal(403, "RequestTimeTooSkewed", "The difference between the request time and the current time is too large.")
                : new Refusal(403, "InvalidSignatureException", $"Signature {(time < cloud.UtcNow ? "expired" : "not yet current")}: {amzDate} is off {cloud.UtcNow:s}.");
        }

        var headers = names.Split(';').ToDictionary(name => name, Sent);
        var parts = target.Split('?', 2);
        // Other services sign the path with each segment encoded once more, so "/a%3Ab" as sent
        // becomes "/a%253Ab". That is why the raw target is needed; the object storage signs it as
        // sent.
        var path = isObject ? parts[0] : string.Join('/', parts[0].Split('/').Select(Uri.EscapeDataString));
        // The canonical query is sorted and has a sign of equality in each part: "b=2&a" becomes
        // "a=&b=2".
        var query = string.Join('&', (parts.ElementAtOrDefault(1) ?? "").Split('&', StringSplitOptions.RemoveEmptyEntries)
            .Select(part => part.Contains('=', StringComparison.Ordinal) ? part : part + "=").Order(StringComparer.Ordinal));
        // When the hash is among the signed headers, its text went into the signature and has to
        // be used as it stands.
        var hash = headers.GetValueOrDefault("x-amz-content-sha256") ?? CryptoUtil.Hash(body);
        var (canonical, _, _) = IAMV4Signer.CreateCanonicalRequest(headers, method, hash, path, hashCanonicalRequestData: false, query);
        var (stringToSign, _) = IAMV4Signer.StringToSign(canonical, amzDate, date, region, service);
        if (IAMV4Signer.CalculateSignature(issued.Credentials.SecretKey, stringToSign, date, region, service) != signature)
            throw new Refusal(403, isObject ? "SignatureDoesNotMatch" : "InvalidSignatureException", "The request signature we calculated does not match the signature you provided.");
        // Keys end at the very moment of their expiration. As this comes after the signature, a
        // wrong signature is reported as such even with old keys.
        if (issued.Credentials.Expiration <= cloud.UtcNow)
            throw new Refusal(isObject ? 400 : 403, isObject ? "ExpiredToken" : "ExpiredTokenException", "The security token included in the request is expired");
        return issued.IdentityId;

        string Part(int number) => signed.Groups[number].Value;
        string Sent(string name) => sent.GetValueOrDefault(name) ?? "";
    }

    /// <summary>
    /// Part counts on the order of these six groups; another group in between would shift them.
    /// </summary>
    [GeneratedRegex("^AWS4-HMAC-SHA256 Credential=([^/]+)/([^/]+)/([^/]+)/([^/]+)/aws4_request, *SignedHeaders=([^,]+), *Signature=([0-9a-f]+)$")]
    private static partial Regex Authorization();
}
