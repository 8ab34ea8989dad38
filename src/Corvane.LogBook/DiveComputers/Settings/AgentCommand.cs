using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Something that a diver has said to a dive computer when its turn comes. Its relay hears of the outcome once.</summary>
internal static class AgentCommand
{
    /// <param name="agent">Of the dive computer.</param>
    /// <param name="id">One of <see cref="CommandEvent"/>. After some the dive computer hangs up, so that they come last.</param>
    /// <param name="say">Answers none when the diver has thought better of it.</param>
    /// <returns>The outcome; none when nothing was said.</returns>
    public static async Task<T?> Tell<T>(this DCDeviceAgent agent, string id, Func<IDeviceCommunicator, Task<T?>> say) where T : BaseResponse, new()
    {
        T? response = null;
        var isLast = id is CommandEvent.UPLOAD_FIRMWARE or CommandEvent.UPLOAD_STARTUP_IMAGE;
        await (isLast ? agent.DCCommandQ.QueueFinalAction(id, Run) : agent.DCCommandQ.AddToQueue(id, Run));
        return response;

        async Task Run()
        {
            response = await agent.Ask<T>(say!);
            if (response is not null) agent.ConnectionRelay.ReportDiveComputerResponse(response);
        }
    }

    /// <summary>For a command that runs: what throws has failed, and so has what is said to a dive computer that has gone.</summary>
    public static async Task<T> Ask<T>(this DCDeviceAgent agent, Func<IDeviceCommunicator, Task<T>> say) where T : BaseResponse, new()
    {
        try
        {
            return agent.ConnectedDevice is { } connected ? await say(connected.Communicator) : Interrupted<T>();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive computer {agent.SerialNumber:X} was asked in vain: {ex}", LogManager.LOGLEVEL.ERROR);
            return new() { ErrorCode = -1, ErrorMessage = ex.Message, Exception = ex };
        }
    }

    public static T Interrupted<T>() where T : BaseResponse, new() => Failure<T>("dc_bt/connection_interrupted", LinkStatusCode.DIVE_COMPUTER_DISCONNECTED);

    public static T Failure<T>(string term, int errorCode = -1) where T : BaseResponse, new() => new() { ErrorCode = errorCode, ErrorMessage = LocalizeHelper.Get(term) };
}
