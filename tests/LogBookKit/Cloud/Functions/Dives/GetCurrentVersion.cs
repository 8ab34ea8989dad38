/*
 * Answers just what SystemServerStatus answers, by handing the call on to it.
 */
namespace Corvane.TestKit;

public sealed class GetCurrentVersion : CloudFunction
{
    public override IReadOnlyList<string> Names => ["GetCurrentVersion:PROD", "GetCurrentVersion"];

    public override object? Answer(FunctionCall call) => new SystemServerStatus().Answer(call);
}
