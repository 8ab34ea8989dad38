using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>
/// BlueZ on the system bus: its objects as they are now, and calls to them. When BlueZ ends, or the bus with it, all its
/// objects are removed.
/// </summary>
internal sealed partial class BlueZBus : IDisposable
{
    private const string BlueZ = "org.bluez";

    private readonly DBusConnection _connection;

    private BlueZBus(DBusConnection connection) => _connection = connection;

    /// <summary>Writes a call's arguments.</summary>
    public delegate void WriteArguments(ref MessageWriter writer);

    /// <summary>Fails when there is no bus. Whether BlueZ is there isn't said.</summary>
    /// <param name="isSilent">Only calls and their answers come over it, and it knows no objects.</param>
    public static async Task<BlueZBus> Open(string? address, bool isSilent = false)
    {
        var connection = new DBusConnection(address ?? throw new DBusConnectFailedException("This system has none."));
        var bus = new BlueZBus(connection);
        try
        {
            await connection.ConnectAsync().ConfigureAwait(false);
            if (isSilent) return bus;
            await bus.Watch(new() { Type = MessageType.Signal, Sender = BlueZ }, bus.ReadSignal).ConfigureAwait(false);
            await bus.Watch(
                new() { Type = MessageType.Signal, Sender = "org.freedesktop.DBus", Member = "NameOwnerChanged", Arg0 = BlueZ },
                bus.ReadOwner).ConfigureAwait(false);
            await bus.ReadAll().ConfigureAwait(false);
            return bus;
        }
        catch
        {
            bus.Dispose();
            throw;
        }
    }

    /// <summary>What a failure of BlueZ, or of the way to it, means to whoever wanted a device.</summary>
    public static RadioException Explain(DBusExceptionBase failure)
    {
        LogManager.Trace($"BlueZ has failed: {failure}", LogManager.LOGLEVEL.WARNING);
        return new(ConnectionStatusCodes.STATUS_GATTERROR, "dc_bt/unable_to_connect_error");
    }

    /// <summary>Fails with BlueZ's refusal.</summary>
    public Task Call(string path, string type, string method, string? signature = null, WriteArguments? arguments = null)
        => Ask(path, type, method, signature, arguments, (_, _) => true);

    public void Serve(IPathMethodHandler handler) => _connection.AddMethodHandler(handler);

    /// <summary>Looks at once, and again whenever BlueZ tells something, until there is something to be found. None when that takes too long.</summary>
    /// <param name="look">What it throws ends the wait.</param>
    /// <param name="patience">So long it may take.</param>
    /// <param name="cancellation">Gives it up.</param>
    public async Task<T?> WaitFor<T>(Func<T?> look, TimeSpan patience, CancellationToken cancellation)
        where T : class
    {
        var found = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        Changed += LookAtChange;
        Removed += LookAtRemoval;
        try
        {
            Look();
            return await found.Task.WaitAsync(patience, MachinePorts.Clock, cancellation).ConfigureAwait(false);
        }
        catch (TimeoutException)
        {
            return null;
        }
        finally
        {
            Changed -= LookAtChange;
            Removed -= LookAtRemoval;
        }

        void LookAtChange(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news) => Look();
        void LookAtRemoval(BlueZObject removed) => Look();
        void Look()
        {
            try
            {
                if (look() is { } result) found.TrySetResult(result);
            }
            catch (RadioException ex)
            {
                found.TrySetException(ex);
            }
        }
    }

    public void Dispose() => _connection.Dispose();

    /// <param name="path">The object's.</param>
    /// <param name="type">The interface that has the method.</param>
    /// <param name="method">Its name.</param>
    /// <param name="signature">Of the arguments.</param>
    /// <param name="arguments">Writes them.</param>
    /// <param name="read">Takes the answer in, in one order with what BlueZ tells by itself.</param>
    private async Task<T> Ask<T>(string path, string type, string method, string? signature, WriteArguments? arguments, MessageValueReader<T> read)
    {
        try
        {
            return await _connection.CallMethodAsync(Write(), read).ConfigureAwait(false);
        }
        finally
        {
            // This is the thread that reads the bus. Whatever the caller does next must not hold it up.
            await Task.Yield();
        }

        MessageBuffer Write()
        {
            var writer = _connection.GetMessageWriter();
            try
            {
                // Where there is no Bluetooth, the system would try for half a minute to start BlueZ.
                writer.WriteMethodCallHeader(BlueZ, path, type, method, signature, MessageFlags.NoAutoStart);
                arguments?.Invoke(ref writer);
                return writer.CreateMessage();
            }
            finally
            {
                writer.Dispose();
            }
        }
    }
}
