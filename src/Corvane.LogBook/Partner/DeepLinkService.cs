using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Partner;

/// <summary>
/// Connects an account with the partner's service. The diver allows it on the partner's page, in the browser, which then
/// comes back with a link that has the key.
/// </summary>
/// <remarks>For the main thread. The key and the address with the state are in no log.</remarks>
public sealed class DeepLinkService(CloudDeployment deployment)
{
    /// <summary>Links to this application begin with it.</summary>
    public const string CORVANE_CLOUD_PROTOCOL = "cvc";

    private const string state_param = "state";
    private const string access_token_param = "access_token";

    /// <param name="forceReplaceToken">Without it, an account that is connected stays as it is.</param>
    public async Task RequestAveloToken(UserAccount account, bool forceReplaceToken)
    {
        LogManager.Trace("MP: Running request!", LogManager.LOGLEVEL.GENERAL);
        if (!deployment.Partner.IsPrivate() || (account.Config.AveloToken.Length > 0 && !forceReplaceToken)) return;
        if (!await MachinePorts.LinkScheme.Register(CORVANE_CLOUD_PROTOCOL))
            LogManager.Trace("Whether links lead here is for the system to say.", LogManager.LOGLEVEL.WARNING);
        // A link that comes back with this state answers the page that is opened here, and no other.
        account.Config.AveloState = Guid.NewGuid().ToString();
        var page = $"{deployment.Partner.AbsoluteUri.TrimEnd('/')}/auth.html?client_id={deployment.PartnerClientId}"
            + $"&redirect_uri={CORVANE_CLOUD_PROTOCOL}://cvoauth&scope=divelogs&state={account.Config.AveloState}";
        await ApplicationDialogues.OpenPage(page);
    }

    /// <summary>Takes the key out of the link, if the account has asked for it. Any other link changes nothing.</summary>
    public void onDeepLinkActivated(string url, UserAccount account)
    {
        if (url.Split('#', '?') is not [_, var parameters, ..]) return;
        var values = new Dictionary<string, string>();
        foreach (var parameter in parameters.Split('&'))
        {
            // Only the first "=" separates name and value, as a key may end in "=".
            if (parameter.Split('=', 2) is [var name, var value] && !values.TryAdd(name, Uri.UnescapeDataString(value))) return;
        }

        if (values.GetValueOrDefault(access_token_param) is not { Length: > 0 } token) return;
        if (account.Config.AveloState is not { Length: > 0 } state || values.GetValueOrDefault(state_param) != state) return;
        account.Config.AveloState = "";
        account.Config.AveloToken = token;
        MachinePorts.Toasts.Show(LocalizeHelper.Format("profile/f_avelo_connected_0", DisplayText.Escape(deployment.PartnerName)));
    }
}
