namespace Corvane.LogBook.Accounts;

/// <summary>Which account is open now, or how it is.</summary>
/// <param name="Exception">What is wrong with the log book. When it could not be opened, no account is open.</param>
/// <param name="AttemptingToLogin">A sign-in follows.</param>
public sealed record ProfileSwitchEvent(UserAccount NewProfileModel, bool SyncInProgressFlag, Exception? Exception, bool AttemptingToLogin);
