using Corvane.DeviceProtocol;

namespace Corvane.TestKit;

/// <summary>How a command that is answered several times goes through its responses.</summary>
public enum MockCommandResponseType
{
    STATIC = 0,
    ITERATIVE = 1,
    LOOP = 2,
    RANDOM = 3,
}

/// <summary>A command of <see cref="IDeviceCommunicator"/>, by its name there.</summary>
public sealed record MockDCCommand(string Name, Type ReturnType);

/// <summary>What a command gives back, for a test that has no need of packets.</summary>
public interface IMockCommandResponse
{
    MockDCCommand Command { get; }
    MockCommandResponseType ResponseType { get; }
    IReadOnlyList<IDeviceResponse> GetResponses();
}

public sealed record MockCommandResponse<T>(MockDCCommand Command, MockCommandResponseType ResponseType, IReadOnlyList<T> Responses) : IMockCommandResponse
    where T : class, IDeviceResponse
{
    public IReadOnlyList<IDeviceResponse> GetResponses() => Responses;
}

public static class MockCommandResponseFactory
{
    public static IMockCommandResponse ConstructDCResponse<T>(string commandName, T data)
        => Construct(commandName, new DiveComputerResponse<T> { Success = true, Data = data });

    public static IMockCommandResponse ConstructDCResponseWithError<T>(string commandName, int errorCode, string errorMessage)
        => Construct(commandName, new DiveComputerResponse<T> { ErrorCode = errorCode, ErrorMessage = errorMessage });

    private static MockCommandResponse<T> Construct<T>(string commandName, T response)
        where T : class, IDeviceResponse
        => new(new(commandName, typeof(T)), MockCommandResponseType.STATIC, [response]);
}
