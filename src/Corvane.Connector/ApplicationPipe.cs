using System.Text;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The lines to the application, whole and in the order in which they are written, from any thread.</summary>
internal sealed class ApplicationPipe(Stream output)
{
    private readonly Lock _lock = new();

    public void Answer<T>(Command command, T result)
        => Write(new CommandResponseWithPayload<T> { ReceiptNumber = command.ReceiptNumber, Payload = result });

    public void Tell<T>(string eventName, T payload) => Write(new NamedEventWithPayload<T> { EventName = eventName, Payload = payload });

    public void Write(object line) => WriteLine(line.ToJson());

    public void WriteLine(string line)
    {
        var bytes = Encoding.UTF8.GetBytes(line + "\n");
        lock (_lock)
        {
            try
            {
                output.Write(bytes);
                output.Flush();
            }
            catch (IOException)
            {
                // The application has gone. The end of its own lines says so too, and ends the program.
            }
        }
    }
}
