namespace Corvane.LogBook.Accounts;

/// <summary>What an account has agreed to. Each answer is a new record; reading writes none.</summary>
public sealed class AccountConsents(UserAccountConfigModel config)
{
    public bool AllowsAnalytics
    {
        get => config.AnalyticsAgreement?.IsGranted() == true;
        set => config.AnalyticsAgreement = ConsentRecordFactory.FromSwitch(value, ConsentRecordFactory.AnalyticsDescription, ConsentRecordFactory.MethodOptions);
    }

    /// <summary>Whether the diver agrees to share dives with the partner service.</summary>
    public bool AllowsAvelo
    {
        // Asked for its data, an account without any makes them.
        get => config.Get<string>(UserAccountConfigModel.AVELO_AGREEMENT) is { Length: > 0 } && config.AveloUserData?.ConsentRecord.IsGranted() == true;
        set => AnswerAvelo(value, ConsentRecordFactory.MethodOptions);
    }

    /// <param name="method">How the diver was asked.</param>
    internal void AnswerAvelo(bool allows, string method)
    {
        var data = config.AveloUserData ?? new AveloUserData();
        data.ConsentRecord = ConsentRecordFactory.FromSwitch(allows, ConsentRecordFactory.AveloDescription, method);
        config.AveloUserData = data;
    }
}
