using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>What is being done with a dive computer now, how far that is, and the way to cancel it.</summary>
public sealed class RunningTaskBar : Decorator
{
    private readonly ProgressSlider _slider = new() { EnableTimeEstimate = true };
    private DCDeviceAgent? _agent;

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
        ShowProgress(0, 0, 0);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Unfollow();
    }

    /// <summary>Between two dives the text stays, and so does the room for the time below it.</summary>
    private void ShowProgress(int current, int total, float fraction)
    {
        _slider.SetProgress(current, total, fraction);
        if (total == 0) _slider.SetProgress(0, _slider.TextLabelFormat + "\n ");
    }

    private void Unfollow()
    {
        if (_agent is not null) _agent.ConnectionRelay.OnDCTransferProgress -= ShowProgress;
        _agent = null;
    }
}
