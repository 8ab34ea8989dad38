using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.ApplicationLifetimes;
using Avalonia.Themes.Fluent;
using Corvane.App.Start;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using CorvaneProgram = Corvane.App.Start.Program;

namespace Corvane.Benchmarks;

/// <summary>
/// From the start of the process to the first frame that the diver can use, against a process that opens an empty
/// window. Each run is a child process that ends as soon as its frame is drawn. The account that is opened has signed in,
/// and its cloud never answers.
/// </summary>
public static class StartMeasure
{
    public const string ChildArgument = "--start-child";

    public static Measure Create()
    {
        var folder = MakeInstallation();
        // The system takes the calls, and nobody reads them.
        var cloud = new TcpListener(IPAddress.Loopback, 0);
        cloud.Start();
        var timeServer = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        return new("start", () => RunChild(folder, $"http://{cloud.LocalEndpoint}/", $"{timeServer.Client.LocalEndPoint}"), () => RunChild());
    }

    public static int RunAsChild(string[] application) => application is [var folder, var cloud, var timeServer] ? OpenApplication(folder, new(cloud), timeServer) : OpenEmptyWindow();

    private static string MakeInstallation()
    {
        var former = PersistentData.Folder;
        var folder = Path.Combine(former, "start");
        PersistentData.Folder = folder;
        var account = UserAccountsPersistence.CreateNewUser("ines@example.org", "Ines", "ines@example.org");
        (account.IdentityId, account.AuthWebToken) = ("identity", "token");
        UserAccountsPersistence.SetActiveAccount(account.AccountName, notify: false);
        PersistentData.Folder = former;
        return folder;
    }

    private static void RunChild(params string[] application)
    {
        using var child = Process.Start(Environment.ProcessPath!, [ChildArgument, .. application]);
        child.WaitForExit();
        if (child.ExitCode != 0) throw new InvalidOperationException(application.Length > 0 ? "The application did not open." : "The empty window did not open.");
    }

    private static int OpenApplication(string folder, Uri cloud, string timeServer)
    {
        PersistentData.Folder = folder;
        var logBook = new LogBookStart(new CloudDeployment
        {
            IdentityPool = "pool",
            Role = "role",
            Functions = cloud,
            Identities = cloud,
            Tokens = cloud,
            TimeServer = timeServer,
        });
        _ = logBook.Run();
        return CorvaneProgram.BuildAvaloniaApp().StartWithClassicDesktopLifetime([], lifetime => lifetime.Startup += async (_, _) =>
        {
            await CorvaneProgram.Open(lifetime, logBook, new StartOptions());
            EndAfterFrame(lifetime.MainWindow!);
        });
    }

    private static int OpenEmptyWindow() => AppBuilder.Configure<Application>().UsePlatformDetect().StartWithClassicDesktopLifetime([], lifetime => lifetime.Startup += (_, _) =>
    {
        Application.Current!.Styles.Add(new FluentTheme());
        lifetime.MainWindow = new Window { Width = 1440, Height = 900 };
        lifetime.MainWindow.Opened += (_, _) => EndAfterFrame(lifetime.MainWindow);
    });

    /// <summary>The first animation frame begins the window's first frame; the second comes when that one is drawn.</summary>
    private static void EndAfterFrame(TopLevel window)
        => window.RequestAnimationFrame(_ => window.RequestAnimationFrame(_ => Environment.Exit(0)));
}
