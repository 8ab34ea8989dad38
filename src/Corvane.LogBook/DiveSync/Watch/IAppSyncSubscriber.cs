using System.Net.WebSockets;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// Hears at once what the status records tell. It connects and subscribes only when its owner says so, also after a line has
/// ended. Its events come on any thread.
/// </summary>
internal interface IAppSyncSubscriber : IDisposable
{
    /// <summary>A line that was open has ended, for whatever reason. It comes once for each.</summary>
    event Action? onSocketDisconnect;

    event Action<WebSocketState>? onWebSocketStateChange;

    /// <summary>Something failed here or in a subscriber.</summary>
    event Action<Exception>? onException;

    /// <summary>The server refuses the connection, or it is lost.</summary>
    event Action<string>? onConnectionError;

    /// <summary>Gets every message before the event of its type.</summary>
    event Action<string>? onMessage;

    event Action<string>? onKeepAlive;
    event Action<string>? onStartAcknowledge;
    event Action<string>? onData;
    event Action<string>? onError;
    event Action<string>? onComplete;

    string ApiUrl { get; }

    WebSocketState SocketState { get; }

    /// <param name="authorizationJsonHeaderBase64">Of <see cref="SubscriptionAuthorizationHeaderUtil"/>, for <see cref="ApiUrl"/> with "/connect" behind it.</param>
    /// <param name="handshakeCompleteCallback">It is open and may be subscribed to.</param>
    /// <param name="connectionExceptionCallback">It cannot be opened. Either of the two comes, once.</param>
    void ConnectAuthorizationHeader(string authorizationJsonHeaderBase64, Action handshakeCompleteCallback, Action<Exception> connectionExceptionCallback);

    /// <summary>Answers the id of the subscription. The server acknowledges it with <see cref="onStartAcknowledge"/>.</summary>
    string Subscribe(string graphQlJson);

    void UnSubscribe(string subscribeId);

    /// <summary>Ends the line, or its opening. Nothing more is heard from now on but <see cref="onSocketDisconnect"/>.</summary>
    void CloseSocket(string reason);
}
