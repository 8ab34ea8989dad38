namespace Corvane.TestKit;

/// <summary>Keeps the summary of which details and settings a diver uses.</summary>
public sealed class UpdateAnalyticsDiveDetails : CloudFunction
{
    public override IReadOnlyList<string> Names => ["UpdateAnalyticsDiveDetails"];

    public override object Answer(FunctionCall call)
    {
        call.Records.Put("usage summary", "1", call.Payload);
        return "{}";
    }
}
