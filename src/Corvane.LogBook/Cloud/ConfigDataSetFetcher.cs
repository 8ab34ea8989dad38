namespace Corvane.LogBook.Cloud;

/// <summary>Gets the documents that the cloud has for every installation, signed in or not.</summary>
internal sealed class ConfigDataSetFetcher(CloudServiceUnAuth guests)
{
    public const string ConfigDataFetcherLambdaName = "FetchConfigDataSet:PROD";

    public Task<string?> FetchWebApiKeysFromCloud() => FetchJson(new { dataTypeId = "api_keys_json" });

    public Task<string?> FetchFirmwareDataFromCloud() => FetchJson(new { dataTypeId = "firmware_data_json" });

    /// <summary>The document's JSON: empty when the call failed, none when the cloud has no such document.</summary>
    public async Task<string?> FetchJson(object payload)
    {
        var answer = await guests.InvokeLambdaUnauth<string>(ConfigDataFetcherLambdaName, payload.ToJson());
        return answer.status is ResponseDto<string>.RESPONSE_DESERIALIZE_FAIL or UserVisibleErrorCodes.LAMBDA_INVOKE_ERROR_1 ? "" : answer.data;
    }
}
