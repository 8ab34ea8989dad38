/*
 * Answers GraphQL questions on the status records that the cloud keeps for each account. Ask runs
 * a question against one schema shared by all instances, and hands its own instance and the caller
 * to the resolvers through the user context. Whatever id a resolver is given passes OwnId, so a
 * caller reaches only their own records. Update stores a write and then tells the observers in
 * _watchers, where Writes enters them and Subscription takes them out.
 */
using System.Collections.Concurrent;
using System.Globalization;
using GraphQL;
using GraphQL.Conversion;
using GraphQL.Execution;
using GraphQL.Resolvers;
using GraphQL.Types;
using GraphQLParser.AST;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>The status records, asked and written in GraphQL. Whoever subscribed to one hears of each write.</summary>
internal sealed class StatusRecords(LocalCloud cloud)
{
    /// <summary>
    /// Under this kind only the presence of a record counts: the answer is made from the id, not
    /// from what is stored.
    /// </summary>
    public const string DiveComputers = "dive computers";

    private const string Kind = "status";

    /// <summary>
    /// The field names tie three things together: the output type is read from StatusRecord by
    /// name, and the input is merged into its JSON by name. A new field therefore belongs in both
    /// types here and in the record.
    /// </summary>
    private const string Texts =
        """
        type Query {
          getUserSyncStatus(id: String!): UserSyncStatus
          getStoredDiveComputerCache(id: String!): StoredDiveComputerCache
        }
        type Mutation { updateUserSyncStatus(input: UserSyncStatusInput!): UserSyncStatus }
        type Subscription { onUpdateUserSyncStatus(id: String): UserSyncStatus }
        type UserSyncStatus {
          id: String! DeviceId: String LastModifiedDateTime: String StoredOnlineDiveLogs: Int UserDevOptions: String DisplayName: String Icon: String
        }
        type StoredDiveComputerCache { id: String! LastModifiedDateTime: String json: String }
        input UserSyncStatusInput {
          id: String! DeviceId: String LastModifiedDateTime: String StoredOnlineDiveLogs: Int UserDevOptions: String DisplayName: String Icon: String
        }
        """;

    /// <summary>
    /// Holds nothing of a single cloud, which is why the resolvers must get their StatusRecords
    /// from the context.
    /// </summary>
    private static readonly Schema Schema = MakeSchema();
    /// <summary>
    /// From each observer to the id it watches. Sockets come and go while writes are being told,
    /// and this dictionary can be changed while it is enumerated.
    /// </summary>
    private readonly ConcurrentDictionary<IObserver<StatusRecord>, string> _watchers = new();

    /// <param name="question">An object with "query" and, if it has any, "variables".</param>
    /// <param name="caller">Whose keys have signed it.</param>
    public async Task<ExecutionResult> Ask(string question, string caller)
    {
        var asked = question.FromJson<JObject>() ?? [];
        // What a resolver throws does not leave this call; it is found in the result's Errors.
        var result = await new DocumentExecuter().ExecuteAsync(new ExecutionOptions
        {
            Schema = Schema,
            Query = (string?)asked["query"],
            Variables = new Inputs(asked["variables"]?.ToObject<Dictionary<string, object?>>() ?? []),
            UserContext = new Dictionary<string, object?> { [nameof(StatusRecords)] = this, [nameof(caller)] = caller },
        });
        // The log names the first field asked for, as in "getUserSyncStatus: answered". A question
        // that cannot be parsed has no operation and is logged as "GraphQL".
        var name = result.Operation?.SelectionSet.Selections.OfType<GraphQLField>().FirstOrDefault()?.Name.StringValue ?? "GraphQL";
        cloud.Log($"{name}: {(result.Errors is { Count: > 0 } errors ? string.Join(", ", errors.Select(error => error.Message)) : "answered")}");
        return result;
    }

    /// <summary>As the service writes it.</summary>
    public static object ToAnswer(ExecutionResult result) => new
    {
        data = (result.Data as ExecutionNode)?.ToValue(),
        errors = result.Errors?.Select(error => new
        {
            path = error.Path,
            message = error.Message,
            locations = error.Locations?.Select(location => new { line = location.Line, column = location.Column, sourceName = (string?)null }),
        }),
    };

    private static Schema MakeSchema()
    {
        var made = Schema.For(Texts, schema =>
        {
            schema.Types.For("Query").FieldFor("getUserSyncStatus").Resolver
                = new FuncFieldResolver<StatusRecord>(context => Of(context).Find(OwnId(context, context.GetArgument<string>("id"))));
            schema.Types.For("Query").FieldFor("getStoredDiveComputerCache").Resolver
                = new FuncFieldResolver<object>(context => Of(context).FindDiveComputers(OwnId(context, context.GetArgument<string>("id"))));
            // The dictionary holds only the fields the caller has sent, on which Update relies to
            // leave the others alone.
            schema.Types.For("Mutation").FieldFor("updateUserSyncStatus").Resolver
                = new FuncFieldResolver<StatusRecord>(context => Of(context).Update(context, (IDictionary<string, object?>)context.Arguments!["input"].Value!));
            var subscription = schema.Types.For("Subscription").FieldFor("onUpdateUserSyncStatus");
            // The schema lets the id be left out, but OwnId then compares null with the caller and
            // refuses.
            subscription.StreamResolver = new SourceStreamResolver<StatusRecord>(context => new Writes(Of(context), OwnId(context, context.GetArgument<string>("id"))));
            // Runs once for each write: the record that Writes passed on is the source, from which
            // the chosen fields are then read.
            subscription.Resolver = new FuncFieldResolver<StatusRecord>(context => (StatusRecord?)context.Source);
        });
        // The fields are named as the application writes them.
        made.NameConverter = DefaultNameConverter.Instance;
        return made;
    }

    private static StatusRecords Of(IResolveFieldContext context) => (StatusRecords)context.UserContext[nameof(StatusRecords)]!;

    /// <summary>
    /// Gives the id back if it is the signer's, compared exactly. A call signed for "ines" that
    /// asks for "diver" gets an error within the GraphQL answer, not a Refusal.
    /// </summary>
    private static string OwnId(IResolveFieldContext context, string id)
        => id == (string)context.UserContext["caller"]!
            ? id
            : throw new ExecutionError($"Accounts are mixed up: the call is signed for {context.UserContext["caller"]} and asks for {id}.");

    /// <summary>
    /// Parsed afresh at each call, so changing the result does not change the store. Null until
    /// something is written.
    /// </summary>
    private StatusRecord? Find(string id) => cloud.RecordsOf(id).Find(Kind, id)?.Body.FromJson<StatusRecord>();

    /// <summary>Nothing of this application writes them: a test puts them there.</summary>
    private object? FindDiveComputers(string id) => cloud.RecordsOf(id).Find(DiveComputers, id) is null ? null : new { id };

    /// <summary>Changes only the fields that are given.</summary>
    private StatusRecord Update(IResolveFieldContext context, IDictionary<string, object?> input)
    {
        // Both checks come before the store is touched, so a refused write changes nothing and
        // tells nobody.
        var id = OwnId(context, (string)input["id"]!);
        // A time that is left out passes, but one given as null is refused like any other text
        // that is no time.
        if (input.TryGetValue("LastModifiedDateTime", out var time) && !DateTimeOffset.TryParse((string?)time, CultureInfo.InvariantCulture, out _))
            throw new ExecutionError($"\"{time}\" is no time.");
        var record = JObject.FromObject(Find(id) ?? new StatusRecord(id));
        // Given fields replace stored ones: with DisplayName "A" and Icon "x" stored, an input of
        // Icon "y" keeps "A". A field given as null also keeps its stored value, since Merge skips
        // nulls unless told otherwise.
        record.Merge(JObject.FromObject(input));
        cloud.RecordsOf(id).Put(Kind, id, record);
        // Read back, so that the watchers and the writer get the record as the store now has it.
        var written = Find(id)!;
        // Watchers are called in turn before the write is answered, so an observer must return
        // quickly. The writer's own subscription is told too.
        foreach (var (watcher, _) in _watchers.Where(watcher => watcher.Value == id)) watcher.OnNext(written);
        return written;
    }

    /// <summary>What is written to one record from now on.</summary>
    private sealed class Writes(StatusRecords records, string id) : IObservable<StatusRecord>
    {
        public IDisposable Subscribe(IObserver<StatusRecord> observer)
        {
            // The id was checked by OwnId when the stream was resolved. Only writes after this
            // line are told; the present record is not sent.
            records._watchers[observer] = id;
            return new Subscription(records, observer);
        }
    }

    private sealed class Subscription(StatusRecords records, IObserver<StatusRecord> observer) : IDisposable
    {
        /// <summary>
        /// Removing an observer that is already gone does nothing, so a second Dispose is harmless.
        /// </summary>
        public void Dispose() => records._watchers.TryRemove(observer, out _);
    }
}
