/*
 * Sends the chosen dives' ids, with the account's e-mail address and identity id, to the migration
 * service in a single POST, then tells the diver how it ended. The public method checks the
 * preconditions and runs the request inside the session. The private one turns the outcome into
 * null or a text key, which decides between the two closing alerts.
 */
using System.Net;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Exchange;

/// <summary>Hands dives that are in the cloud to the service that takes them over to the successor of this application.</summary>
internal static class DiveCorvaneExport
{
    private static readonly string MigrateApi = Deployment.Get("MigrateApi", "https://migration.corvane.example");
    /// <summary>
    /// Limits the whole request, not a pause within it, because the timer starts before sending and
    /// nothing resets it.
    /// </summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(100);
    private static readonly string ClientToServerToken = Deployment.Get("MigrateApiKey");

    /// <summary>Does nothing for an account that the cloud does not know.</summary>
    public static async Task ExportSelectedToDiveCorvane(AccountSession session, IReadOnlyList<string> diveIds)
    {
        var account = session.Account;
        // An empty selection also ends here, without a request or a dialog.
        if (diveIds.Count == 0 || string.IsNullOrEmpty(account.Config.Email) || string.IsNullOrEmpty(session.IdentityId)) return;
        // Key of the text that says what went wrong.
        string? failure = null;
        // The lambda hands its result out through the captured variable. The progress dialog is
        // disposed when the lambda ends, so it is gone before the closing alert appears.
        await session.Run(async cancellation =>
        {
            using var progress = MachinePorts.Dialogs.ShowProgress("file/export", "common/please_wait", canCancel: false, canHide: true);
            var dives = new MigrateDivesObject(account.Config.Email, session.IdentityId, diveIds);
            failure = await SendSelectedToDiverService(dives, Settings.DeviceUniqueIdentifier, account.Config.AuthWebToken, cancellation);
        });
        await MachinePorts.Dialogs.Show(failure is null ? new Alert("", "file/export_complete", AlertIcon.Info) : new Alert(failure, "file/export_unsuccessful", AlertIcon.Error));
    }

    /// <summary>Returns the key of the text that says what went wrong; none when all went well.</summary>
    private static async Task<string?> SendSelectedToDiverService(MigrateDivesObject migrateDivesObject, string deviceId, string jwt, CancellationToken cancellation)
    {
        using var late = new CancellationTokenSource(LongestSilence, MachinePorts.Clock);
        // Either the time limit or the caller ends the request through this one token. The catch
        // below tells them apart by looking at the caller's token alone.
        using var end = CancellationTokenSource.CreateLinkedTokenSource(late.Token, cancellation);
        try
        {
            // Trimming lets the configured address end with or without a slash, and the path still
            // gets exactly one.
            using var request = new HttpRequestMessage(HttpMethod.Post, MigrateApi.TrimEnd('/') + "/MigrateDiveSelection")
            {
                Headers =
                {
                    { "Accept", "application/json" },
                    { "auth-token", ClientToServerToken },
                    { "Corvane-Jwt", jwt },
                    { "Corvane-Device-Id", deviceId },
                    { "InvocationType", "Event" },
                },
                Content = new StringContent(migrateDivesObject.ToJson()),
            };
            using var answer = await Web.ClientForKeys.SendAsync(request, end.Token);
            // Only 200 counts as success; another success status such as 204 is reported as dives
            // not taken.
            return answer.StatusCode == HttpStatusCode.OK ? null : "file/dives_not_taken";
        }
        catch (Exception ex) when (ex is HttpRequestException or OperationCanceledException && !cancellation.IsCancellationRequested)
        {
            LogManager.Trace($"The migration service was not reached: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return "profile/server_could_not_be_reached";
        }
    }
}
