/*
 * Serves two kinds of request under one name, told apart by whether LogIds is there. Without them
 * each delta is merged into its stored TableRow, and what the sender lacks goes back; with them
 * rows are read, cut down to the chosen fields.
 */
using Corvane.SyncFramework;

namespace Corvane.TestKit;

/// <summary>Merges the records of an installation with those of the others, field by field, and answers what is newer.</summary>
public sealed class UserTableResolver : CloudFunction
{
    private readonly Lock _turn = new();

    public override IReadOnlyList<string> Names => ["user_table_resolver"];

    public override object Answer(FunctionCall call)
    {
        // Finding, merging and putting a row must not mix with another call, or the later Put
        // would drop what the earlier one merged.
        lock (_turn)
        {
            var request = call.Read<Request>();
            return request.LogIds is null ? Resolve(call, request) : GetRows(call, request.LogIds, request.SelectFields ?? []);
        }
    }

    private static object Resolve(FunctionCall call, Request request)
    {
        var deltas = new List<DeltaDTO>();
        foreach (var delta in request.Deltas)
        {
            var row = call.Records.Find(request.TableName, delta.NId)?.Body.FromJson<TableRow>() ?? new();
            if (row.Take(delta))
            {
                // The time moves only when a field was taken, so sending the same delta again
                // doesn't make the row look changed to a UserTableQuery.
                row.ModifiedAt = call.Cloud.UtcNow.ToUnixTimeStamp();
                call.Records.Put(request.TableName, delta.NId, row);
            }

            // This comes after the merge, so fields just taken are equal in value and time and
            // aren't sent back.
            if (row.NewerThan(delta) is { Updates.Count: > 0 } newer) deltas.Add(newer);
        }

        return new { errorCode = 0, messages = Array.Empty<string>(), deltas, processedIds = request.Deltas.Select(delta => delta.NId) };
    }

    /// <summary>Who asks for rows by their ids names no table: there is only one.</summary>
    private static object GetRows(FunctionCall call, string[] ids, string[] fields) => new
    {
        Datas = call.Records.Find("user_dive_sites", ids)
            .Select(record => record.Body.FromJson<TableRow>()!.Fields.Updates.Where(field => fields.Length == 0 || fields.Contains(field.Key)).ToDictionary()),
        Code = 0,
    };

    private sealed record Request(string TableName, DeltaDTO[] Deltas, string[]? LogIds, string[]? SelectFields);
}
