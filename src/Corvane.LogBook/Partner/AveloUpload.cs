using System.Collections.Concurrent;
using System.Net;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Partner;

/// <summary>One upload to the partner's service: some dives, of which each arrives or not, whatever becomes of the others.</summary>
internal sealed class AveloUpload(AccountSession session, IReadOnlyList<DiveLog> dives)
{
    private const int AtOnce = 4;

    private readonly ConcurrentDictionary<DiveLog, bool> _arrived = new();
    private int _ended;

    public IReadOnlyList<DiveLog> Dives => dives;

    public IReadOnlyList<DiveLog> Sent => [.. dives.Where(dive => _arrived.GetValueOrDefault(dive))];

    /// <summary>The dives that were tried and did not arrive.</summary>
    public IReadOnlyList<DiveLog> Failed => [.. dives.Where(dive => _arrived.TryGetValue(dive, out var arrived) && !arrived)];

    /// <summary>The service has refused the account's key, so the account has to be connected again.</summary>
    public bool IsTokenRefused { get; private set; }

    /// <summary>The upload was stopped. Dives that were not tried by then don't count as failed.</summary>
    public bool IsCancelled { get; private set; }

    /// <param name="report">Is told how much has been done, from any thread.</param>
    public async Task Run(ILocalCache localCache, Uri service, Action<double> report, CancellationToken cancellation)
    {
        var token = session.Account.Config.AveloToken;
        try
        {
            await Parallel.ForEachAsync(dives, new ParallelOptions { MaxDegreeOfParallelism = AtOnce, CancellationToken = cancellation }, async (dive, stop) =>
            {
                _arrived[dive] = await Send(localCache, service, token, dive, stop);
                report((double)Interlocked.Increment(ref _ended) / dives.Count);
            });
        }
        catch (OperationCanceledException) when (cancellation.IsCancellationRequested)
        {
            IsCancelled = true;
        }
    }

    private async Task<bool> Send(ILocalCache localCache, Uri service, string token, DiveLog dive, CancellationToken cancellation)
    {
        string payload;
        try
        {
            payload = AveloPayloadAssembler.CreateAveloWebPayload(session, dive, localCache.GetRawDiveLogRecords(DiveLogSerialNumberUtil.GetDiveID(dive)));
        }
        catch (Exception ex)
        {
            LogManager.Trace($"A dive cannot be written for the partner: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return false;
        }

        var request = new CloudRequest(service, "application/json", payload) { IsForCloud = false, Headers = new Dictionary<string, string> { ["Authorization"] = "Bearer " + token } };
        var answer = await request.Send(cancellation: cancellation);
        if (answer.Status == (int)HttpStatusCode.OK && answer.IsAnswered)
        {
            LogManager.Trace("avelo export success", LogManager.LOGLEVEL.GENERAL);
            return true;
        }

        if (answer.Status is (int)HttpStatusCode.Unauthorized or (int)HttpStatusCode.Forbidden) IsTokenRefused = true;
        LogManager.Trace($"Response: {answer.Status}, Error: {answer.Reason}, Result: {answer.Outcome}", LogManager.LOGLEVEL.WARNING);
        return false;
    }
}
