namespace Corvane.LogBook.Accounts;

/// <summary>The cloud as accounts need it; installed before the accounts are made. Without it nothing that needs it is shown.</summary>
public static class AccountCloud
{
    public static ILambdAuthLogin? Login { get; set; }

    public static ICloudService? Service { get; set; }

    public static bool IsInstalled => Login is not null && Service is not null;
}
