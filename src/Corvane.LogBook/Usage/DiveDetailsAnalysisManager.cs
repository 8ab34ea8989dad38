using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;

namespace Corvane.LogBook.Usage;

/// <summary>Tells the cloud once, for each account that agrees, which details and settings its diver uses.</summary>
internal sealed class DiveDetailsAnalysisManager(LambdAuthLogin login)
{
    public const string DiveDetailsAnalyticsLambdaName = "UpdateAnalyticsDiveDetails";

    /// <summary>
    /// Sends the summary, unless that has been done. If it fails, it is tried again when the account is opened the next time.
    /// </summary>
    public async Task UpdateDetailsAnalytics(IReadOnlyList<DiveLog> diveLogList, AccountSession session)
    {
        var account = session.Account;
        if (diveLogList.Count == 0 || !account.IsCloudAccount || account.Config.HasSubmittedDetailsAnalytics || !MayLeave()) return;
        var settings = SettingsAnalysisAssembler.AssembleAnalysis(account);
        try
        {
            await session.Run(async cancellation =>
            {
                var summary = await Task.Run(() => new AppUseAnalyticsExport(DiveDetailsAnalysisAssembler.AssembleAnalysis(diveLogList), settings).ToJson(), cancellation);
                if (!MayLeave()) return;
                var answer = await login.InvokeLambdaAsync(DiveDetailsAnalyticsLambdaName, summary, login.CredentialsOf(account), cancellation);
                if (!answer.succeeded) return;
                account.Config.HasSubmittedDetailsAnalytics = true;
            });
        }
        catch (OperationCanceledException)
        {
            // The account is being closed.
        }

        bool MayLeave() => new AccountConsents(account.Config).AllowsAnalytics;
    }
}
