using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;

namespace Corvane.TestKit;

/// <summary>
/// What goes wrong with the calls of a <see cref="LocalCloud"/>. A test stages it here; for somebody at the window it stands in
/// "faults.json" in the cloud's folder, which may change at any time: [{ "function": "PutDiveLogs", "call": 3, "fault": "cut" }].
/// Without a number it is every call, and with "*" any function.
/// </summary>
public sealed class CloudFaults(LocalCloud cloud)
{
    public const string LoginPage = "login page";
    public const string Redirect = "redirect";
    public const string NoAnswer = "no answer";

    /// <summary>The answer comes in five pieces, ten seconds apart.</summary>
    public const string Slow = "slow";

    /// <summary>Half of the answer comes.</summary>
    public const string Cut = "cut";

    /// <summary>The request gets lost: nothing is done.</summary>
    public const string LostRequest = "lost request";

    /// <summary>All is done, and nobody hears of it.</summary>
    public const string LostAnswer = "lost answer";

    /// <summary>The sync token is refused, as if somebody else had just written something.</summary>
    public const string OldToken = "old token";

    /// <summary>The cloud does only every other thing that it is asked for, and names the others.</summary>
    public const string LeftOut = "left out";

    // All keys, or all web tokens, that were given out so far are no good any more.
    public const string ExpiredKeys = "expired keys";
    public const string WithdrawnToken = "withdrawn token";

    // The cloud's clock is wrong by seven hours from now on.
    public const string ClockAhead = "clock ahead";
    public const string ClockBehind = "clock behind";

    private static readonly TimeSpan WrongTime = TimeSpan.FromHours(7);
    private static readonly TimeSpan BetweenPieces = TimeSpan.FromSeconds(10);

    private readonly ConcurrentDictionary<string, int> _calls = new();
    private readonly ConcurrentBag<StagedFault> _staged = [];
    private readonly ConcurrentDictionary<(string Function, int Call), HeldAnswer> _held = new();

    private string FilePath => Path.Combine(cloud.Folder, "faults.json");

    /// <param name="function">Without its alias.</param>
    /// <param name="fault">One of those above, or the number of an HTTP error.</param>
    /// <param name="call">From 1; none for every call.</param>
    public void Stage(string function, string fault, int? call = null) => _staged.Add(new(function, call, fault));

    /// <summary>The function does its work, but its answer waits until it is let go.</summary>
    public HeldAnswer Hold(string function, int call) => _held.GetOrAdd((function, call), _ => new());

    /// <summary>Has the next call with this context fail in this way, whatever it calls.</summary>
    public static void Stage(HttpContext context, string fault) => context.Items[nameof(Strike)] = fault;

    /// <summary>Whether the function is to leave something out.</summary>
    public static bool LeavesOut(HttpContext context) => context.Items[typeof(CloudFaults)] is LeftOut;

    /// <summary>Whether a fault has taken the place of the answer. Hosts ask before they do what they are called for.</summary>
    public async Task<bool> Strike(HttpContext context, string function)
    {
        function = function.Split(':')[0];
        var call = _calls.AddOrUpdate(function, 1, (_, count) => count + 1);
        if (_held.TryGetValue((function, call), out var held)) context.Items[typeof(HeldAnswer)] = held;
        var fault = (string?)context.Items[nameof(Strike)] ?? Read().Concat(_staged)
            .FirstOrDefault(fault => (fault.Function == function || fault.Function == "*") && (fault.Call ?? call) == call)?.Fault;
        if (fault is null) return false;
        cloud.Log($"{function}, call {call}: {fault}");
        switch (fault)
        {
            case LoginPage:
                context.Response.Headers.Remove("x-amzn-RequestId");
                await context.Answer("<html><title>Hotel Mareblu</title>Welcome! Please tell us your room.</html>", contentType: "text/html");
                return true;
            case Redirect:
                context.Response.Headers.Remove("x-amzn-RequestId");
                context.Response.Redirect(new Uri(cloud.Address, "login").AbsoluteUri);
                return true;
            case NoAnswer:
                await Task.Delay(Timeout.Infinite, context.RequestAborted).ContinueWith(_ => { }, TaskScheduler.Default);
                return true;
            case ExpiredKeys:
                cloud.Keys.ExpireAll();
                return false;
            case WithdrawnToken:
                cloud.Keys.WithdrawWebTokens();
                cloud.Keys.ExpireAll();
                return false;
            case ClockAhead or ClockBehind:
                cloud.ClockIsAhead = fault == ClockAhead ? WrongTime : -WrongTime;
                return false;
            case LostRequest:
                context.Abort();
                return true;
            case OldToken:
                await context.Answer(new { ErrorCode = CloudRecords.TokenMismatch, ErrorMessage = "The sync token is old." }.ToJson());
                return true;
            case Slow or Cut or LostAnswer or LeftOut:
                context.Items[typeof(CloudFaults)] = fault;
                return false;
            default:
                context.Response.Headers["x-amzn-ErrorType"] = fault switch { "429" => "TooManyRequestsException", "503" => "ServiceUnavailableException", _ => "ServiceException" };
                await context.Answer("""{"message":"Staged."}""", int.Parse(fault));
                return true;
        }
    }

    /// <summary>Writes an answer as it shall arrive.</summary>
    internal static async Task Write(HttpContext context, byte[] answer)
    {
        if (context.Items.TryGetValue(typeof(HeldAnswer), out var held)) await ((HeldAnswer)held!).Wait();
        context.Response.ContentLength = answer.Length;
        switch (context.Items[typeof(CloudFaults)])
        {
            case Slow:
                foreach (var (number, piece) in answer.Chunk((answer.Length / 5) + 1).Index())
                {
                    if (number > 0) await Task.Delay(BetweenPieces, MachinePorts.Clock, context.RequestAborted);
                    await context.Response.Body.WriteAsync(piece);
                    await context.Response.Body.FlushAsync();
                }

                break;
            case Cut:
                await context.Response.Body.WriteAsync(answer.AsMemory(0, answer.Length / 2));
                await context.Response.Body.FlushAsync();
                context.Abort();
                break;
            case LostAnswer:
                context.Abort();
                break;
            default:
                await context.Response.Body.WriteAsync(answer);
                break;
        }
    }

    private IReadOnlyList<StagedFault> Read() => File.Exists(FilePath) ? File.ReadAllText(FilePath).FromJson<StagedFault[]>() ?? [] : [];

    private sealed record StagedFault(string Function, int? Call, string Fault);
}
