namespace Corvane.LogBook.Accounts;

/// <summary>What came of signing in or of making an account: the account, or a text for the diver that says why there is none.</summary>
public sealed record AccountOutcome(UserAccount? Account, string Message = "")
{
    /// <summary>The diver has to open the link in an e-mail first.</summary>
    public bool IsUnverified { get; init; }
}
