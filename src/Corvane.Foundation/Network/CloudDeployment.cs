namespace Corvane.Foundation;

/// <summary>
/// Where the services of the cloud are and by what names they know this application. Read from <see cref="Deployment"/> at the
/// start, where each name begins with "Cloud", and handed to whoever needs it.
/// </summary>
public sealed record CloudDeployment
{
    public string Region { get; init; } = "us-east-1";

    /// <summary>The pool from which guests get an identity.</summary>
    public string IdentityPool { get; init; } = "";

    public string TestIdentityPool { get; init; } = "";

    /// <summary>The role that says what a signed-in diver may do.</summary>
    public string Role { get; init; } = "";

    public string TestRole { get; init; } = "";

    // These have the provider's addresses for the region unless the deployment names others.
    public Uri Functions { get => field ?? OfProvider("lambda"); init; }
    public Uri Identities { get => field ?? OfProvider("cognito-identity"); init; }
    public Uri Tokens { get => field ?? OfProvider("sts"); init; }

    /// <summary>The object storage's bucket; none where nothing is kept there.</summary>
    public string Bucket { get; init; } = "";

    /// <summary>Where the bucket's objects lie.</summary>
    public Uri Objects { get => field ?? OfProvider(Bucket + ".s3"); init; }

    /// <summary>The status records' address, which ends in "/graphql".</summary>
    public Uri? GraphQL { get; init; }

    /// <summary>A host, with a port where it is not 123.</summary>
    public string TimeServer { get; init; } = "";

    /// <summary>The address of the partner's service; none where no dives are sent to it.</summary>
    public Uri? Partner { get; init; }

    /// <summary>The address to which dives are sent for the partner.</summary>
    public Uri? PartnerDiveLogs { get => field ?? (Partner is null ? null : new(Partner.AbsoluteUri.TrimEnd('/') + "/diveLogs")); init; }

    /// <summary>The id by which the partner's service knows this application.</summary>
    public string PartnerClientId { get; init; } = "";

    /// <summary>The partner's address as the diver reads it.</summary>
    public string PartnerName { get => field is { Length: > 0 } ? field : Partner?.Host ?? ""; init; } = "";

    /// <summary>The service that learns how divers use the application, if they agree; none where there is no such service.</summary>
    public Uri? Usage { get; init; }

    /// <summary>The secret that the usage service asks for. It knows this application as <see cref="UsageApplication"/>.</summary>
    public string UsageSecret { get; init; } = "";

    public string UsageApplication { get; init; } = "";

    /// <summary>The server that has the list of the application's versions.</summary>
    public Uri Downloads { get => field ?? new(UrlSource.DownloadsCloudFront); init; }

    /// <summary>Who signs the application's installers.</summary>
    public string Publisher { get; init; } = "";

    /// <summary>Without a pool and a role there is no cloud.</summary>
    public bool HasCloud => IdentityPool.Length > 0 && Role.Length > 0;

    public static CloudDeployment Read() => new()
    {
        Region = Deployment.Get("CloudRegion", "us-east-1"),
        IdentityPool = Deployment.Get("CloudIdentityPool"),
        TestIdentityPool = Deployment.Get("CloudTestIdentityPool"),
        Role = Deployment.Get("CloudRole"),
        TestRole = Deployment.Get("CloudTestRole"),
        Functions = Address("CloudFunctions")!,
        Identities = Address("CloudIdentities")!,
        Tokens = Address("CloudTokens")!,
        Bucket = Deployment.Get("CloudBucket"),
        Objects = Address("CloudObjects")!,
        GraphQL = Address("CloudGraphQL"),
        TimeServer = Deployment.Get("CloudTimeServer"),
        Partner = Address("CloudPartner"),
        PartnerDiveLogs = Address("CloudPartnerDiveLogs"),
        PartnerClientId = Deployment.Get("CloudPartnerClientId"),
        PartnerName = Deployment.Get("CloudPartnerName"),
        Usage = Address("CloudUsage"),
        Downloads = Address("CloudDownloads")!,
        Publisher = Deployment.Get("CloudPublisher"),
        UsageSecret = Deployment.Get("CloudUsageSecret"),
        UsageApplication = Deployment.Get("CloudUsageApplication"),
    };

    private static Uri? Address(string name)
    {
        var written = Deployment.Get(name);
        if (written.Length == 0) return null;
        if (Uri.TryCreate(written, UriKind.Absolute, out var address)) return address;
        LogManager.Trace($"{name} in deployment.json is no address.", LogManager.LOGLEVEL.ERROR);
        return null;
    }

    private Uri OfProvider(string service) => new($"https://{service}.{Region}.amazonaws.com/");
}
