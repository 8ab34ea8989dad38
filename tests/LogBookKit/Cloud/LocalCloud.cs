using System.Net;
using Corvane.LogBook.Accounts;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Microsoft.Extensions.Logging;

namespace Corvane.TestKit;

/// <summary>
/// A cloud on this machine, which speaks as the services of the real one do. All that it knows is in one file of its folder:
/// started again there, it goes on, at the same address. While it lives, only this machine is reached.
/// </summary>
public sealed class LocalCloud : IDisposable
{
    public const string IdentityPool = "us-east-1:00000000-1111-2222-3333-444444444444";
    public const string Role = "arn:aws:iam::000000000000:role/Diver";
    public const string Bucket = "corvane-files";

    private readonly DatabaseConnection _file;
    private readonly WebApplication _web;
    private readonly string _logPath;
    private readonly List<string> _log = [];

    public LocalCloud(string folder)
    {
        Directory.CreateDirectory(folder);
        Folder = folder;
        _logPath = Path.Combine(folder, "log.txt");
        _file = new(Path.Combine(folder, "cloud.db"));
        _file.CreateTable<CloudRecord>();
        Keys = new(this);
        Users = new(this);
        Mail = new(this);
        Faults = new(this);
        TimeServer = new(this);
        var own = RecordsOf("");
        (_web, Address) = Start(int.Parse(own.Find("addresses", "port")?.Body ?? "0"));
        own.Put("addresses", "port", $"{Address.Port}");
        Deployment = new()
        {
            IdentityPool = IdentityPool,
            Role = Role,
            Functions = Address,
            Identities = Address,
            Tokens = Address,
            Bucket = Bucket,
            Objects = new(Address, Bucket + "/"),
            GraphQL = new(Address, "graphql"),
            TimeServer = TimeServer.Address,
            Partner = new(Address, "partner/"),
            PartnerClientId = "00000000-5555-6666-7777-888888888888",
            PartnerName = "avelo.example",
            Usage = new(Address, "usage"),
            Downloads = new(Address, "downloads/"),
            Publisher = "Corvane",
        };
        Web.UseNetworkBehind(network => new ThisMachineOnly(network));
    }

    public string Folder { get; }

    public Uri Address { get; }

    /// <summary>What the application must know to use this cloud.</summary>
    public CloudDeployment Deployment { get; }

    public CloudKeys Keys { get; }

    public CloudUsers Users { get; }

    public CloudMail Mail { get; }

    public CloudFaults Faults { get; }

    public TimeServer TimeServer { get; }

    /// <summary>The functions of the test kit. A test may add its own, which take the place of others with the same name.</summary>
    public List<CloudFunction> Functions { get; } = [.. Found.All<CloudFunction>()];

    /// <summary>Who lets requests in, one after the other for example; none lets all in at once.</summary>
    public ICloudDoor? Door { get; set; }

    /// <summary>How far the cloud's clock is ahead of the device's.</summary>
    public TimeSpan ClockIsAhead { get; set; }

    public DateTime UtcNow => MachinePorts.Clock.GetUtcNow().UtcDateTime + ClockIsAhead;

    public long UtcNowInMilliseconds => (long)(UtcNow - DateTime.UnixEpoch).TotalMilliseconds;

    /// <summary>Each call in short and how it ended, without secrets.</summary>
    public IReadOnlyList<string> Calls
    {
        get
        {
            lock (_log) return [.. _log];
        }
    }

    /// <summary>What is kept for an identity; for the cloud's own use when it is empty.</summary>
    public CloudRecords RecordsOf(string identityId) => new(_file, identityId, () => UtcNow);

    /// <summary>An account that has signed in, for whatever does not test the sign-in.</summary>
    public ServiceCredentials SignIn(string email)
    {
        var identity = NewIdentity();
        return new(email, identity, Keys.IssueWebToken(identity), null);
    }

    /// <summary>Keeps what the function is asked from now on.</summary>
    /// <param name="name">With its alias.</param>
    public RecordedFunction Record(string name)
    {
        var recorded = new RecordedFunction(Functions.Last(function => function.Names.Contains(name)));
        Functions.Add(recorded);
        return recorded;
    }

    public void Dispose()
    {
        Task.Run(async () =>
        {
            await _web.StopAsync(new CancellationToken(canceled: true));
            await _web.DisposeAsync();
        }).GetAwaiter().GetResult();
        TimeServer.Dispose();
        _file.Dispose();
        Web.UseHandler(new NoNetwork());
        // What was learnt from this cloud.
        RemoteDateTime.SetOffsetMs(0);
        (AccountCloud.Login, AccountCloud.Service) = (null, null);
    }

    internal string NewIdentity() => $"us-east-1:{Guid.NewGuid()}";

    internal void Log(string line)
    {
        lock (_log)
        {
            _log.Add(line);
            File.AppendAllText(_logPath, $"{UtcNow:u} {line}\n");
        }
    }

    private (WebApplication Web, Uri Address) Start(int port)
    {
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        builder.Services.AddSingleton<IHostLifetime, LifetimeOfOwner>();
        builder.WebHost.ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(IPAddress.Loopback, port);
            kestrel.Limits.MaxRequestBodySize = null;
            // A slow line is no reason to hang up.
            (kestrel.Limits.MinRequestBodyDataRate, kestrel.Limits.MinResponseDataRate) = (null, null);
        });
        var web = builder.Build();
        web.Use((context, next) =>
        {
            context.Response.Headers["x-amzn-RequestId"] = Guid.NewGuid().ToString();
            context.Response.OnStarting(() =>
            {
                context.Response.Headers.Date = $"{UtcNow:R}";
                return Task.CompletedTask;
            });
            return Door is { } door ? door.Pass(context, () => next(context)) : next(context);
        });
        web.UseWebSockets();
        foreach (var host in Found.All<CloudHost>()) host.Map(web, this);
        // A test's main thread may not be free to go on with it.
        Task.Run(() => web.StartAsync()).GetAwaiter().GetResult();
        return (web, new(web.Urls.Single() + "/"));
    }

    /// <summary>Leaves alone the signals that end the process, which the usual lifetime would take for itself.</summary>
    private sealed class LifetimeOfOwner : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }

    private sealed class ThisMachineOnly(HttpMessageHandler network) : DelegatingHandler(network)
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
            => request.RequestUri!.IsLoopback ? base.SendAsync(request, cancellationToken) : throw new HttpRequestException("Tests have no network.");
    }
}
