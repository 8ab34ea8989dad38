using Corvane.LogBook.Accounts;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The dive computers of an account as the cloud keeps them.</summary>
public sealed class OnlineStoredDiveComputer
{
    public string? id { get; set; }
    public DateTime LastModifiedDateTime { get; set; }
    public byte[]? json { get; set; }

    /// <summary>None when the cloud has none.</summary>
    /// <param name="identityId">Of the account.</param>
    /// <param name="credentials">Sign the request.</param>
    /// <param name="send">Sends a request to the cloud and gives its answer: <see cref="DiveSync.AppSyncService.InvokeUserAuth(string, ServiceCredentials)"/>.</param>
    public static async Task<OnlineStoredDiveComputer?> AppSyncGetStoredDiveComputers(
        string identityId, ServiceCredentials credentials, Func<string, ServiceCredentials, Task<string>> send)
    {
        // A text of JSON is one of GraphQL, too.
        var query = $"query getOnlineStoredDiveComputer{{ getStoredDiveComputerCache(id :{JsonConvert.ToString(identityId)} ){{id }} }}";
        var answer = await send(new { query }.ToJson(), credentials);
        var data = answer.FromJson<Answer>()?.data;
        return data?.getStoredDiveComputerCache ?? data?.getOnlineStoredDiveComputer;
    }

    private sealed record Answer(DataResponseOnlineStoredDiveComputer? data);

    /// <summary>The answer is named after the field that was asked for, as GraphQL wants it, or after the query.</summary>
    private sealed record DataResponseOnlineStoredDiveComputer(OnlineStoredDiveComputer? getOnlineStoredDiveComputer, OnlineStoredDiveComputer? getStoredDiveComputerCache);
}
