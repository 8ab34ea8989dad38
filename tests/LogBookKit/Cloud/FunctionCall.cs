using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>A call of a function.</summary>
/// <param name="IdentityId">Whose keys have signed it; empty for a guest.</param>
public sealed record FunctionCall(LocalCloud Cloud, string Name, string Payload, string IdentityId)
{
    public JObject Json { get; } = ParseObject(Payload);

    /// <summary>It is to do only every other thing, and name the others.</summary>
    public bool LeavesOut { get; init; }

    /// <summary>What the cloud keeps for the caller.</summary>
    public CloudRecords Records => Cloud.RecordsOf(IdentityId);

    /// <summary>The payload as the record that the application has sent.</summary>
    public T Read<T>() => Payload.FromJson<T>() ?? throw new FormatException($"{Name} needs a payload.");

    // Times stay the texts that they are.
    private static JObject ParseObject(string payload) => payload.FromJson<JObject>() ?? [];
}
