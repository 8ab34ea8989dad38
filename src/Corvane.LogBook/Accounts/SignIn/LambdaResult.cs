namespace Corvane.LogBook.Accounts;

/// <summary>The outcome of one call of a cloud function.</summary>
public sealed record LambdaResult(bool succeeded, string responseObject, string? FailureMessage = null)
{
    /// <summary>More about how the call ended. None where no call was made.</summary>
    public CloudAnswer? Call { get; init; }

    public override string ToString() => $"LambdaResult success? {succeeded}: {(succeeded ? responseObject : FailureMessage)}";
}
