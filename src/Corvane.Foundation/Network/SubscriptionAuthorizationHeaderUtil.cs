namespace Corvane.Foundation;

/// <summary>The signed headers that open a websocket to the status records. They travel in its address.</summary>
public static class SubscriptionAuthorizationHeaderUtil
{
    /// <param name="graphQlUrl">The address of the status records, with "/connect" behind it.</param>
    /// <param name="region">The region for an address that names none.</param>
    public static string CreateIAMAuthorizationHeaderJson(string accessKey, string secretKey, string securityToken, string graphQlUrl, string region = "us-east-1")
        => IAMV4Signer.ComputeYourWantedAuthorizationHeaders(
            new() { ["X-Amz-Security-Token"] = securityToken }, accessKey, secretKey, "POST", graphQlUrl, "{}", region: region).ToJson();

    /// <inheritdoc cref="CreateIAMAuthorizationHeaderJson"/>
    public static string CreateBase64IAMAuthorizationHeader(string accessKey, string secretKey, string securityToken, string graphQlUrl, string region = "us-east-1")
        => Utils.Base64Encode(CreateIAMAuthorizationHeaderJson(accessKey, secretKey, securityToken, graphQlUrl, region));
}
