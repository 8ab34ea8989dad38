using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSync;

/// <summary>Makes errors that can be shown of what goes wrong on the realtime line. They come on the main thread.</summary>
internal sealed class AppSyncSocketErrorRelay
{
    public AppSyncSocketErrorRelay(IAppSyncSubscriber subscriber)
    {
        subscriber.onError += OnError;
        subscriber.onConnectionError += OnError;
        subscriber.onException += OnException;
    }

    public event Action<AppSyncService.Error>? onError;

    private void OnError(string json)
    {
        var reason = "";
        try
        {
            var message = json.FromJson<AppSyncService.SubscriptionMessage<AppSyncService.Payload<object>>>();
            if (message?.payload?.errors is [var first, ..])
            {
                Tell(first);
                return;
            }
        }
        catch (JsonException ex)
        {
            reason = ex.Message;
        }

        LogManager.Trace($"No Response for error\n{reason}", LogManager.LOGLEVEL.WARNING);
    }

    /// <summary>That a line has been closed, here or there, is no error.</summary>
    private void OnException(Exception exception)
    {
        var isClosing = exception.GetType() == typeof(OperationCanceledException) || exception.GetType() == typeof(InvalidOperationException)
            || exception.ToString().Contains("The remote party closed the WebSocket", StringComparison.Ordinal);
        LogManager.Trace($"AppSyncErrorRelay: {exception}", isClosing ? LogManager.LOGLEVEL.WARNING : LogManager.LOGLEVEL.ERROR);
        if (!isClosing) Tell(new(exception.ToString(), null, null));
    }

    private void Tell(AppSyncService.Error error) => EventProcessor.instance.QueueEvent(() => onError.Raise(error));
}
