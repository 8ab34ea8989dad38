namespace Corvane.Foundation;

/// <summary>Lets links of a kind of their own, such as "cvc://…", lead from the browser to this application.</summary>
public interface ILinkScheme
{
    /// <summary>Makes this user's links with the scheme lead to the log book that is open. Answers whether they will arrive.</summary>
    Task<bool> Register(string scheme);
}

public sealed class UnknownLinkScheme : ILinkScheme
{
    public Task<bool> Register(string scheme) => Task.FromResult(false);
}
