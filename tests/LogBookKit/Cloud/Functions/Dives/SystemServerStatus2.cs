using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

public sealed class SystemServerStatus2 : CloudFunction
{
    public override IReadOnlyList<string> Names => ["SystemServerStatus2:v1"];

    public override bool IsForGuests => true;

    /// <summary>There is no successor of the application, and sync is well.</summary>
    public override object Answer(FunctionCall call)
        => new ResponseDto<StatusContainerResponse> { data = new() { promptInterval = 1440, enableExport = true, serverCheckFrequencyMin = 60 } };
}
