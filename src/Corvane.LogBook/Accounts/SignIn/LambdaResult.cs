namespace Corvane.LogBook.Accounts;

/// <summary>The outcome of one call of a cloud function.</summary>
public sealed record LambdaResult(bool succeeded, string responseObject, string? FailureMessage = null)
{
    public override string ToString() => $"LambdaResult success? {succeeded}: {(succeeded ? responseObject : FailureMessage)}";
}
