namespace Corvane.DeviceProtocol;

/// <summary>A connector program while it runs.</summary>
public interface IConnectorProcess
{
    /// <summary>Waits for the next line. There is none when the program has ended.</summary>
    string? Read();

    /// <summary>Ends when the program has room for the line.</summary>
    Task Write(string line);

    /// <summary>Closes the program's input, at which it should end, and kills it when it hasn't until the patience ends.</summary>
    Task End(CancellationToken patience);
}
