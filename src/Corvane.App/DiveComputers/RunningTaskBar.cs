using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>What is being done with a dive computer now, how far that is, and the way to cancel it. All dives of a download are one thing.</summary>
public sealed class RunningTaskBar : Decorator
{
    private readonly ProgressSlider _slider = new() { EnableTimeEstimate = true };
    private DCDeviceAgent? _agent;
    private int _percent;

    public RunningTaskBar() => Child = _slider;

    /// <summary>Whatever the dive computer sends or takes moves the bar.</summary>
    public void Follow(DCDeviceAgent agent)
    {
        if (_agent == agent) return;
        Unfollow();
        _agent = agent;
        agent.ConnectionRelay.OnDCTransferProgress += ShowProgress;
    }

    /// <summary>Another command may run now.</summary>
    public void Show(DiveComputerTask task)
    {
        _slider.OnCancel = task.Cancel;
        if (_slider.TextLabelFormat == task.Text) return;
        _slider.TextLabelFormat = task.Text;
        ShowPercent((int)(100 * _agent!.DCCommandQ.GetProgress(0)));
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Unfollow();
    }

    /// <summary>
    /// One step for each percent, so that the time is estimated from the whole way and not from the last dive. The end of a
    /// dive may be told when the next one has begun.
    /// </summary>
    private void ShowProgress(int current, int total, float fraction)
    {
        var percent = (int)(100 * _agent!.DCCommandQ.GetProgress(fraction));
        if (current < total && percent != _percent) ShowPercent(percent);
    }

    private void ShowPercent(int percent)
    {
        // Something else has begun, or more dives are wanted.
        if (percent < _percent) _slider.SetProgress(0, 0, 0);
        _percent = percent;
        if (percent > 0) _slider.SetProgress(percent, 100, percent / 100.0);
        // The room for the time below the text stays.
        else _slider.SetProgress(0, _slider.TextLabelFormat + "\n ");
    }

    private void Unfollow()
    {
        if (_agent is not null) _agent.ConnectionRelay.OnDCTransferProgress -= ShowProgress;
        _agent = null;
    }
}
