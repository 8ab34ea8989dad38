using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;

namespace Corvane.TestKit;

/// <summary>
/// Lets the requests of a trial into the cloud one after the other, and notes their order. What is to happen at a request, or
/// become of it, happens here.
/// </summary>
internal sealed class TrialDoor : ICloudDoor
{
    /// <summary>In real time. After that the trial has taken another way than before, and the order no longer counts.</summary>
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(1);

    private readonly SemaphoreSlim _door = new(1, 1);
    private readonly ConcurrentDictionary<string, int> _counts = new();
    private readonly List<string> _order = [];
    private readonly Dictionary<string, (int Place, TaskCompletionSource Turn)> _known;
    private readonly string[] _knownOrder;
    private int _next;

    /// <param name="order">That of an earlier run, to which the door keeps.</param>
    public TrialDoor(IReadOnlyList<string> order)
    {
        _knownOrder = [.. order];
        _known = order.Index().ToDictionary(request => request.Item, request => (request.Index, new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously)));
        if (_knownOrder.Length > 0) _known[_knownOrder[0]].Turn.SetResult();
    }

    /// <summary>Hears of each request before it is let in: whose it is and which function it calls. Answers what is to go wrong with it, if anything.</summary>
    public Func<string, string, Task<string?>>? Arriving { get; set; }

    /// <summary>The requests as they were let in.</summary>
    public IReadOnlyList<string> Order
    {
        get
        {
            lock (_order) return [.. _order];
        }
    }

    public async Task Pass(HttpContext context, Func<Task> enter)
    {
        var (who, function) = ($"{context.Request.Headers[InstalledLine.Header]}", FunctionOf(context.Request));
        var request = $"{who} {function}";
        request += $" {_counts.AddOrUpdate(request, 1, (_, count) => count + 1)}";
        var fault = Arriving is null ? null : await Arriving(who, function);
        if (_known.TryGetValue(request, out var known)) await Task.WhenAny(known.Turn.Task, Task.Delay(LongestWait));
        await _door.WaitAsync();
        try
        {
            lock (_order) _order.Add(request);
            if (fault is not null) CloudFaults.Stage(context, fault);
            await enter();
        }
        finally
        {
            _door.Release();
            LetNext(request);
        }
    }

    private static string FunctionOf(HttpRequest request)
        => request.Path.Value is { } path && path.Split('/') is [.., var name, "invocations"] ? Uri.UnescapeDataString(name).Split(':')[0] : "keys";

    private void LetNext(string request)
    {
        lock (_order)
        {
            if (!_known.TryGetValue(request, out var known) || known.Place < _next) return;
            _next = known.Place + 1;
            if (_next < _knownOrder.Length) _known[_knownOrder[_next]].Turn.TrySetResult();
        }
    }
}
