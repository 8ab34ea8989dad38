using System.Buffers;
using System.Text;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The lines to the application, whole and in the order in which they are written, from any thread.</summary>
internal sealed class ApplicationPipe(Stream output)
{
    private readonly Lock _lock = new();
    private readonly ArrayBufferWriter<byte> _gathered = new();
    private Thread? _gathering;

    public void Answer<T>(Command command, T result)
        => Write(new ConnectorResponseWithPayload<T> { ReceiptNumber = command.ReceiptNumber, Payload = result });

    public void Tell<T>(string eventName, T payload) => Write(new NamedEventWithPayload<T> { EventName = eventName, Payload = payload });

    /// <summary>
    /// What this thread writes during the work leaves together at its end, or with another thread's next line. Each write
    /// wakes the application, and a dive comes in thousands of lines.
    /// </summary>
    public void Gather(Action work)
    {
        lock (_lock) _gathering = Thread.CurrentThread;
        try
        {
            work();
        }
        finally
        {
            lock (_lock)
            {
                _gathering = null;
                Send();
            }
        }
    }

    public void Write<T>(T line) => WriteLine(line.ToJson());

    public void WriteLine(string line)
    {
        var bytes = Encoding.UTF8.GetBytes(line + "\n");
        lock (_lock)
        {
            _gathered.Write(bytes);
            if (_gathering != Thread.CurrentThread) Send();
        }
    }

    private void Send()
    {
        if (_gathered.WrittenCount == 0) return;
        try
        {
            output.Write(_gathered.WrittenSpan);
            output.Flush();
        }
        catch (IOException)
        {
            // The application has gone. The end of its own lines says so too, and ends the program.
        }
        finally
        {
            _gathered.ResetWrittenCount();
        }
    }
}
