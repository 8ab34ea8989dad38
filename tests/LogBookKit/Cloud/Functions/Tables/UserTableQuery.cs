/*
 * Answers a query with the ids of matching rows. Each record's body is read as a TableRow, whose
 * times become named members, and the conditions are evaluated against these. A caller fetches the
 * next page by sending back the NextToken of the last answer.
 */
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>Finds the records of a diver's table that fulfil some conditions, a page at a time.</summary>
public sealed class UserTableQuery : CloudFunction
{
    public const int RowsOnPage = 40;

    public override IReadOnlyList<string> Names => ["user_table_query"];

    public override object Answer(FunctionCall call)
    {
        var request = call.Read<Request>();
        // Paging needs All to give the records in ordinal order of their ids. An empty token
        // starts at the beginning; null Ids let every record through, an empty array none. The one
        // record beyond the page only shows that more follow.
        var found = call.Records.All(request.TableName)
            .Where(record => string.CompareOrdinal(record.Id, request.NextToken) > 0 && request.Ids?.Contains(record.Id) != false)
            .Where(record => MembersOf(record) is var members && request.Conditions.All(condition => IsFulfilled(condition, members)))
            .Take(RowsOnPage + 1)
            .ToArray();
        var page = found.Take(RowsOnPage).Select(record => new { nid = record.Id }).ToArray();
        // With 41 found, 40 are answered and the 40th id is the token; with 40 the token is empty.
        return new { ErrorCode = 0, Count = page.Length, Items = page, NextToken = found.Length > RowsOnPage ? page[^1].nid : "" };

        Dictionary<string, JToken> MembersOf(CloudRecord record)
        {
            var row = record.Body.FromJson<TableRow>()!;
            return new() { [request.KeyName] = record.Id, ["modified_at"] = row.ModifiedAt, ["_deleted_at"] = row.DeletedAt };
        }
    }

    /// <summary>A text names a member of the row.</summary>
    private static bool IsFulfilled(Condition condition, Dictionary<string, JToken> members)
    {
        var (left, right) = (ValueOf(condition.Args[0]), ValueOf(condition.Args[1]));
        return condition.Op switch
        {
            "GTE" => (long)left >= (long)right,
            "LT" => (long)left < (long)right,
            "NIN" => !right.Values<string>().Contains((string?)left),
            _ => throw new NotSupportedException(condition.Op),
        };

        // An array is taken as it is, so the texts in the list of a NIN are values and not names.
        JToken ValueOf(JToken argument) => argument.Type == JTokenType.String ? members[(string)argument!] : argument;
    }

    private sealed record Condition(string Op, JToken[] Args);

    private sealed record Request(string TableName, string KeyName, string[]? Ids, Condition[] Conditions, string NextToken);
}
