using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>
/// Shows what a dive computer is doing now and how far that is, with a button to cancel it. Downloading several dives is one task.
/// </summary>
public sealed class RunningTaskBar : Decorator
{
    private readonly ProgressSlider _slider = new() { EnableTimeEstimate = true };
    private DCDeviceAgent? _agent;
    private int _percent;

    public RunningTaskBar() => Child = _slider;

    /// <summary>Moves the bar from now on with whatever this dive computer sends or receives.</summary>
    public void Follow(DCDeviceAgent agent)
    {
        if (_agent == agent) return;
        Unfollow();
        _agent = agent;
        agent.ConnectionRelay.OnDCTransferProgress += ShowProgress;
    }

    /// <summary>Shows the task that runs now.</summary>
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
    /// Moves the bar one step for each percent, so that the remaining time is estimated from the whole download and not from the last
    /// dive. The end of a dive may be reported only after the next one has begun.
    /// </summary>
    private void ShowProgress(int current, int total, float fraction)
    {
        var percent = (int)(100 * _agent!.DCCommandQ.GetProgress(fraction));
        if (current < total && percent != _percent) ShowPercent(percent);
    }

    private void ShowPercent(int percent)
    {
        // Another task has begun, or more dives have joined the download.
        if (percent < _percent) _slider.SetProgress(0, 0, 0);
        _percent = percent;
        if (percent > 0) _slider.SetProgress(percent, 100, percent / 100.0);
        // The empty line keeps room for the remaining time.
        else _slider.SetProgress(0, _slider.TextLabelFormat + "\n ");
    }

    private void Unfollow()
    {
        if (_agent is not null) _agent.ConnectionRelay.OnDCTransferProgress -= ShowProgress;
        _agent = null;
    }
}
