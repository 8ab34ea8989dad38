using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

/// <summary>Answers the documents that a test has put into the cloud's own records. There are empty ones for the window.</summary>
public sealed class FetchConfigDataSet : CloudFunction
{
    public const string Kind = "data sets";

    public override IReadOnlyList<string> Names => ["FetchConfigDataSet:PROD"];

    public override bool IsForGuests => true;

    public override object Answer(FunctionCall call)
        => new ResponseDto<string> { data = call.Cloud.RecordsOf("").Find(Kind, (string)call.Json["dataTypeId"]!)?.Body ?? "{}" };
}
