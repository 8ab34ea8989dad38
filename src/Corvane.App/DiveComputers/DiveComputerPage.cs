using Avalonia;
using Avalonia.Controls;
using Avalonia.Threading;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>A page about one dive computer. It shows every change until it is closed.</summary>
public abstract class DiveComputerPage : UserControl
{
    private Action _close = () => { };
    private DCDeviceAgent? _agent;
    private IDeviceResponse? _toldFailure;
    private bool _isUpdatePending;

    protected DCPanels Panels { get; private set; } = null!;

    protected DiveComputerModule Module => Panels.Module;

    protected DCDeviceAgent Agent => _agent!;

    /// <summary>Whether there is nothing more to see on this page, which then closes.</summary>
    protected virtual bool IsOver => false;

    /// <param name="panels">Opens the other pages.</param>
    /// <param name="agent">The dive computer. It may be another one than before.</param>
    /// <param name="close">Closes this page.</param>
    public void SetAgent(DCPanels panels, DCDeviceAgent agent, Action close)
    {
        LetGo();
        (Panels, _agent, _close) = (panels, agent, close);
        Follow();
        UpdateNow();
    }

    /// <summary>Shows the present state of the dive computer. Called after every change.</summary>
    protected abstract void Refresh();

    protected virtual void Follow()
    {
        Agent.BluetoothObserver.BluetoothDetectionResponse += OnDetection;
        Agent.ConnectionRelay.FailureChanged += Update;
        Agent.DCCommandQ.OnCommandCountChanged += Update;
        Agent.CacheInterface.OnDivesAdded += Update;
        Module.Agents.Changed += Update;
        Module.Settings.onAddOrUpdate += OnSettings;
        LocalizeHelper.LanguageChanged += Update;
    }

    protected virtual void Unfollow()
    {
        Agent.BluetoothObserver.BluetoothDetectionResponse -= OnDetection;
        Agent.ConnectionRelay.FailureChanged -= Update;
        Agent.DCCommandQ.OnCommandCountChanged -= Update;
        Agent.CacheInterface.OnDivesAdded -= Update;
        Module.Agents.Changed -= Update;
        Module.Settings.onAddOrUpdate -= OnSettings;
        LocalizeHelper.LanguageChanged -= Update;
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        LetGo();
    }

    /// <summary>
    /// Refreshes the page a moment later, and only once for many changes, such as a thousand dives that are put into the queue.
    /// </summary>
    protected void Update()
    {
        if (_isUpdatePending) return;
        _isUpdatePending = true;
        Dispatcher.UIThread.Post(UpdateNow);
    }

    /// <summary>In place of all that are on the line, the same one included.</summary>
    protected async Task Connect()
    {
        if (Module.Connections.IsDiverWaiting || Panels.IsAnyBusy()) return;
        var agent = Agent;
        // Every connection begins with this command, so the failure of the last attempt is forgotten.
        agent.ConnectionRelay.ForgetFailure(CommandEvent.DC_CONFIG);
        var result = await Module.Connections.ConnectByDeviceFallbackWithModel(agent);
        if (!result.HasNoBluetooth) agent.ConnectionRelay.KeepFailure(result);
        // The page says that already, but not that it still holds.
        else if (ResponseHandler.GetErrorPopup(result) is { } tellDiver) await tellDiver();
    }

    /// <summary>
    /// Shows in this line what last went wrong with the dive computer, until that is tried again. A click on the line tells more.
    /// </summary>
    protected void ShowFailure(SimpleTweet line)
    {
        var failure = Agent.ConnectionRelay.LastFailure;
        line.IsVisible = failure is not null;
        if (failure is null || failure == _toldFailure) return;
        _toldFailure = failure;
        line.TweetError(DisplayText.Escape(ResponseHandler.GetShortMessage(failure)), () => _ = ResponseHandler.GetErrorPopup(failure)!());
    }

    private void LetGo()
    {
        if (_agent is null) return;
        Unfollow();
        _agent = null;
    }

    private void UpdateNow()
    {
        _isUpdatePending = false;
        if (_agent is null) return;
        if (IsOver)
        {
            _close();
            return;
        }

        this.KeepKeyboard();
        Refresh();
    }

    private void OnDetection(string deviceId) => Update();

    private void OnSettings(CustomDiveComputerModel settings) => Update();
}
