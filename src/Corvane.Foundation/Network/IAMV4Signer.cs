using System.Globalization;

namespace Corvane.Foundation;

/// <summary>
/// Signs every request that carries keys, for functions, status records and their websocket, and stored objects, after the
/// provider's Signature Version 4.
/// </summary>
public static class IAMV4Signer
{
    private const string Algorithm = "AWS4-HMAC-SHA256";

    private static readonly HashSet<string> NeverSigned = new(StringComparer.OrdinalIgnoreCase) { "X-Amzn-Trace-Id", "Transfer-Encoding" };

    /// <summary>Receives what is signed, without keys and tokens; none by default.</summary>
    public static Action<string>? Logger { get; set; }

    /// <summary>Signs a request to the address of the status records.</summary>
    /// <param name="region">The region for an address that names none.</param>
    public static OrderedDictionary<string, string> ComputeYourWantedAuthorizationHeaders(
        OrderedDictionary<string, string> headers, string accessKey, string secretKey, string method, string endpoint, string requestParameters,
        DateTime? dateTime = null, bool hashCanonicalRequestData = true, string region = "us-east-1")
    {
        var url = Utils.ParseUrlParts(endpoint, region);
        return ComputeYourWantedAuthorizationHeaders(
            headers, accessKey, secretKey, method, url.Host, url.Path, url.Service, url.Region, requestParameters, dateTime, hashCanonicalRequestData);
    }

    /// <summary>Fills <paramref name="headers"/> with all that the request must be sent with.</summary>
    /// <param name="headers">Headers given here replace those that every request has.</param>
    /// <param name="host">With its port, where the address has one.</param>
    /// <param name="canonicalUriPath">The path as it is sent, encoded once more; for stored objects just as it is sent.</param>
    /// <param name="dateTime">UTC; now by the <see cref="RemoteDateTime"/> unless given.</param>
    /// <param name="hashCanonicalRequestData">False when <paramref name="requestParametersJson"/> is the hash already.</param>
    public static OrderedDictionary<string, string> ComputeYourWantedAuthorizationHeaders(
        OrderedDictionary<string, string> headers, string accessKey, string secretKey, string method, string host, string canonicalUriPath,
        string service, string region, string requestParametersJson, DateTime? dateTime = null, bool hashCanonicalRequestData = true)
    {
        var time = dateTime ?? RemoteDateTime.UtcNow;
        var amzDate = time.ToString("yyyyMMdd'T'HHmmss'Z'", CultureInfo.InvariantCulture);
        var dateStamp = time.ToString("yyyyMMdd", CultureInfo.InvariantCulture);
        InitializeHeaders(headers, host, amzDate);
        var (canonicalRequest, signedHeaders, payloadHash) = CreateCanonicalRequest(headers, method, requestParametersJson, canonicalUriPath, hashCanonicalRequestData);
        var (stringToSign, credentialScope) = StringToSign(canonicalRequest, amzDate, dateStamp, region, service);
        var signature = CalculateSignature(secretKey, stringToSign, dateStamp, region, service);
        headers["Authorization"] = ComposeAuthorizationHeader(accessKey, credentialScope, signedHeaders, signature);
        Logger?.Invoke($"{method} {host}{canonicalUriPath} at {amzDate}\nSigned Header: {signedHeaders}\nPayloadHash: {payloadHash}\n{stringToSign}\nsignature: {signature}");
        return headers;
    }

    public static void InitializeHeaders(OrderedDictionary<string, string> headers, string host, string amzDateTime)
    {
        KeyValuePair<string, string>[] given = [.. headers];
        headers.Clear();
        headers["Content-Type"] = "application/x-amz-json-1.0";
        headers["X-Amz-Date"] = amzDateTime;
        headers["Host"] = host;
        foreach (var (name, value) in given) headers[name] = value;
        // A request that needs this header signed has it in lower case, which stays.
        headers.Remove("X-Amz-Content-SHA256");
    }

    /// <summary>The headers to sign, in their order. Of two that differ in letter case only the first is signed.</summary>
    public static IReadOnlyList<KeyValuePair<string, string>> SortAndPruneHeaders(IReadOnlyDictionary<string, string> requestHeaders)
        => [.. requestHeaders
            .Where(header => !NeverSigned.Contains(header.Key))
            .DistinctBy(header => header.Key, StringComparer.OrdinalIgnoreCase)
            .OrderBy(header => header.Key.ToLowerInvariant(), StringComparer.Ordinal)];

    public static (string CanonicalRequest, string SignedHeaders, string PayloadHash) CreateCanonicalRequest(
        IReadOnlyDictionary<string, string> headers, string method, string requestParameter, string canonicalUriPath,
        bool hashCanonicalRequestData = true, string query = "")
    {
        var signed = SortAndPruneHeaders(headers);
        var names = string.Join(';', signed.Select(header => NameOf(header.Key)));
        var lines = string.Concat(signed.Select(header => $"{NameOf(header.Key)}:{header.Value}\n"));
        var payloadHash = hashCanonicalRequestData ? CryptoUtil.Hash(requestParameter) : requestParameter;
        var path = canonicalUriPath.Length > 0 ? canonicalUriPath : "/";
        return (string.Join('\n', method, path, query, lines, names, payloadHash), names, payloadHash);
    }

    public static (string StringToSign, string CredentialScope) StringToSign(string canonicalRequest, string amzDate, string dateStamp, string region, string service)
    {
        var scope = $"{dateStamp}/{region}/{service}/aws4_request";
        return (string.Join('\n', Algorithm, amzDate, scope, CryptoUtil.Hash(canonicalRequest)), scope);
    }

    public static string CalculateSignature(string secretKey, string stringToSign, string dateStamp, string region, string service)
        => CryptoUtil.ToHexString(CryptoUtil.HmacSHA256(stringToSign, CryptoUtil.GetSignatureKey(secretKey, dateStamp, region, service)));

    public static string ComposeAuthorizationHeader(string accessKey, string credentialScope, string signedHeaders, string signature)
        => $"{Algorithm} Credential={accessKey}/{credentialScope}, SignedHeaders={signedHeaders}, Signature={signature}";

    private static string NameOf(string header) => header.ToLowerInvariant().Trim();
}
