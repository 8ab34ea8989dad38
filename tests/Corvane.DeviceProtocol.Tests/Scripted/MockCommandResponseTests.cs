/*
 * Checks that a mock command built for a value or for an error gives exactly one response, which
 * carries that value or error.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class MockCommandResponseTests
{
    [Fact]
    public void A_command_has_its_data_or_its_error_for_a_response()
    {
        var language = MockCommandResponseFactory.ConstructDCResponse(nameof(IDeviceCommunicator.GetCurrentFirmwareLanguageAsync), 3);
        Assert.Equal((typeof(DiveComputerResponse<int>), MockCommandResponseType.STATIC), (language.Command.ReturnType, language.ResponseType));
        // A response of another type becomes (false, 0) and fails the comparison instead of
        // throwing at a cast.
        Assert.Equal((true, 3), Assert.Single(language.GetResponses()) is DiveComputerResponse<int> data ? (data.Success, data.Data) : default);

        var refusal = Assert.Single(MockCommandResponseFactory.ConstructDCResponseWithError<string>(nameof(IDeviceCommunicator.GetSerialNumberAsync), 10, "late").GetResponses());
        Assert.Equal((false, 10, "late"), (refusal.Success, refusal.ErrorCode, refusal.ErrorMessage));
    }
}
