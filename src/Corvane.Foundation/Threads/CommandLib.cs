/*
 * Turns a thrown exception into a response for CommandQueue, whose loop would otherwise end with
 * OngoingAction still set, so that no later command would run.
 */
using Corvane.Foundation.Response;

namespace Corvane.Foundation;

/// <summary>Runs a command; whatever it throws becomes a failed response.</summary>
public static class CommandLib
{
    public static CommandResponse InvokeSync(CommandSync command)
    {
        try
        {
            command.CommandAction();
            return new CommandResponse();
        }
        catch (Exception ex)
        {
            // The stack trace travels in the message here, while InvokeAsync hands over the
            // exception itself.
            return new CommandResponse { Success = false, ErrorMessage = ex.Message + "\n" + ex.StackTrace };
        }
    }

    public static async Task<CommandResponse> InvokeAsync(CommandAsync command)
    {
        try
        {
            await command.CommandAction();
            return new CommandResponse();
        }
        catch (Exception ex)
        {
            return new CommandResponse { Success = false, ErrorMessage = ex.Message, Exception = ex };
        }
    }
}
