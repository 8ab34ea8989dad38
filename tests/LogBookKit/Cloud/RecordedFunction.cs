using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>Stands before a function of the cloud and keeps what that is asked. A test may have it answer something else.</summary>
public sealed class RecordedFunction(CloudFunction function) : CloudFunction
{
    private readonly List<JObject> _payloads = [];

    public override IReadOnlyList<string> Names => function.Names;

    public override bool IsForGuests => function.IsForGuests;

    /// <summary>JSON; none for the function's own.</summary>
    public string? OtherAnswer { get; set; }

    public IReadOnlyList<JObject> Payloads
    {
        get
        {
            lock (_payloads) return [.. _payloads];
        }
    }

    public override object? Answer(FunctionCall call)
    {
        lock (_payloads) _payloads.Add(call.Json);
        return OtherAnswer ?? function.Answer(call);
    }
}
