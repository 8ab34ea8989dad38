namespace Corvane.Connector;

/// <summary>What this program speaks with the application, for as long as it runs.</summary>
public interface IConversation : IAsyncDisposable
{
    /// <summary>Ends with the application's lines, or when there is nothing more to say.</summary>
    void Run(TextReader commands);
}
