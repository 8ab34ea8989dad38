using System.Globalization;
using Avalonia.Automation;
using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>A progress bar under a text that counts along, with the remaining time and a way to cancel where wanted.</summary>
public sealed partial class ProgressSlider : UserControl
{
    private readonly RemainingTimeEstimater _timeEstimater = new();

    public ProgressSlider()
    {
        InitializeComponent();
        CancelButton.Click += (_, _) => OnCancel?.Invoke();
    }

    /// <summary>The text over the bar, with {0} for the number done and {1} for the total.</summary>
    public string TextLabelFormat { get; set; } = "";

    public bool EnableTimeEstimate { get; set; }

    /// <summary>What the cancel button does. Without an action there is no button.</summary>
    public Action? OnCancel
    {
        get;
        set
        {
            field = value;
            CancelButton.IsVisible = value is not null;
        }
    }

    /// <summary>0 of 0 clears the bar and its text.</summary>
    public void SetProgress(int current, int total, double progress)
    {
        if (current == 0 && total == 0)
        {
            _timeEstimater.Clear();
            Show(0, "");
            return;
        }

        _timeEstimater.AddDataPoint(progress * 100, MachinePorts.Clock.GetUtcNow().UtcDateTime);
        var label = string.Format(CultureInfo.CurrentCulture, TextLabelFormat, current, total);
        Show(progress, EnableTimeEstimate && total != 0 ? $"{label}\n{Estimate((double)current / total)}" : label);
    }

    public void SetProgress(double progress, string text) => Show(progress, text);

    private string Estimate(double done)
    {
        var percent = string.Create(CultureInfo.CurrentCulture, $"{done * 100:F0}%");
        var remaining = _timeEstimater.GetEta();
        return remaining == TimeSpan.MaxValue ? percent : string.Create(CultureInfo.CurrentCulture, $"{percent} ({remaining.Duration():g})");
    }

    private void Show(double progress, string text)
    {
        Bar.Value = double.IsNaN(progress) ? 0 : progress;
        Text.IsVisible = text.Length > 0;
        Text[!RichText.TextProperty] = Term.Binding(text);
        AutomationProperties.SetName(Bar, DisplayText.Plain(text));
    }
}
