using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Widgets;

namespace Corvane.App.Tests.Widgets;

public partial class OwnWidgets : UserControl
{
    public OwnWidgets()
    {
        InitializeComponent();
        Progress.TextLabelFormat = "Downloading dive {0} of {1}";
        Progress.EnableTimeEstimate = true;
        Progress.OnCancel = () => { };
        Progress.SetProgress(3, 8, 0.375);
        Waiting.SetProgress(0, "Start-up picture\nWaiting: 0%");
        Status.Tweet("Connected to Hessik (1A2B3C4D)", () => { });
        Failure.TweetError("The dive computer did not answer. Nothing was lost; move closer and try again.");
        Series.SetToggles("common/general", ["Depth", "Temperature", "Tank 1"], [Colors.Gray, Colors.Orange, Colors.LightGreen]);
        Series.ForceToggleIndexToState(1, false);
        Choice.SetToggles("graph/graph_interaction", ["Hover", "Drag", "A very long choice"]);
        Choice.ForceToggleIndexToState(0, true);
        Choice.ForceToggleIndexInteractability(2, false);
        List.Items = [.. Enumerable.Range(1, 30).Select(i => new SelectViewContent
        {
            Label = $"Dive {i}", Value = "21 December 2026", Icon = i % 3 == 0 ? "circle" : "cloud_upload", SubIcon = "times", RightAction = () => { }, RightActionName = "common/delete",
            LeftIconColour = Brushes.Gray,
        })];
    }

    /// <summary>With the menu, the banner and the notices that lie over the others for a while, after their animations.</summary>
    public OwnWidgets WithWhatComesAndGoes()
    {
        Data.IsOpen = true;
        Banner.Transitions = null;
        Banner.Show("Corvane has been updated. See what is new.");
        var (connected, download, failure) = (Notices.Show("Connected to Hessik"), Notices.Show("Downloading dives", ToastKind.Active), Notices.Show("Error: 404", ToastKind.Error));
        download.SetProgress(3, 8, 0.4);
        download.Row = download.Row with { Value = "Remaining: 5", SubIcon = CVDiveComputerImageHelper.GetImageData("Hessik") };
        failure.Row = failure.Row with { Value = "The dive computer did not answer." };
        foreach (var notice in new[] { connected, download, failure })
        {
            notice.Transitions = null;
            notice.Classes.Add("here");
        }

        return this;
    }
}
