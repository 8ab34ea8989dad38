using System.Globalization;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>What sync knows of the records that were written since a time, and the token for the next write.</summary>
public abstract class GetMetadataSince(string kind, string name) : CloudFunction
{
    public override IReadOnlyList<string> Names => [name];

    public override object Answer(FunctionCall call)
    {
        var since = DateTime.Parse((string)call.Json["since"]!, CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind);
        // First the token: a write in between makes it old.
        var token = call.Records.SyncToken(kind);
        return new { Token = token, SyncV3Metadata = call.Records.Since(kind, since).Where(record => record.Metadata.Length > 0).Select(record => new JRaw(record.Metadata)) };
    }
}
