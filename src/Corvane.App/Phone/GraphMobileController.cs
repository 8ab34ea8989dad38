using Corvane.App.Graph;
using Corvane.App.Start;

namespace Corvane.App.Phone;

/// <summary>
/// The profile on the phone: small and without menus above the details, and after a tap over the whole screen. Both are the same
/// control, so the small one also shows what the diver has switched on in the large one.
/// </summary>
public sealed class GraphMobileController
{
    private readonly MainWindow _window;
    private readonly MobileDiveDetailsWindow _details;
    private readonly DeferredFrame _frame = new(() => FrameInstantiator.Load("FAB_Frame_Mobile_Root_GraphMobileLandscape"));
    private bool _wasUpright;

    /// <param name="window">Turns sideways for the large profile, if it can.</param>
    /// <param name="details">Has the place of the small profile.</param>
    public GraphMobileController(MainWindow window, MobileDiveDetailsWindow details)
    {
        (_window, _details) = (window, details);
        details.FullScreen.Click += (_, _) => MoveToFullScreenGraph();
        details.GraphData.Click += (_, _) => MoveToFullScreenGraphAndOpenMenu();
    }

    /// <summary>None while the desktop's layout has the profile.</summary>
    public DiveGraphPanel? Profile
    {
        get;
        set
        {
            _frame.Close();
            if (field is not null) (_details.PlaceOfProfile.Child, field.IsSmall) = (null, false);
            field = value;
            if (value is not null) (_details.PlaceOfProfile.Child, value.IsSmall) = (value, true);
        }
    }

    public void MoveToFullScreenGraph()
    {
        if (Profile is null || _frame.IsOpen()) return;
        _details.PlaceOfProfile.Child = null;
        Profile.IsSmall = false;
        _wasUpright = _window.IsUpright;
        _window.Turn(upright: false);
        _frame.Open();
        var frame = _frame.Frame!;
        frame.GetController<GraphMobileLandscape>()!.PlaceOfGraph.Child = Profile;
        frame.OnHide += ReturnToDiveSummaryGraph;
        // What lies behind the large profile must not react to keys, nor take time to draw.
        _window.Screen.IsVisible = false;
    }

    public void MoveToFullScreenGraphAndOpenMenu()
    {
        MoveToFullScreenGraph();
        Profile?.Menus.Overlays.First().IsOpen = true;
    }

    private void ReturnToDiveSummaryGraph()
    {
        _frame.Frame!.GetController<GraphMobileLandscape>()!.PlaceOfGraph.Child = null;
        Profile!.IsSmall = true;
        _details.PlaceOfProfile.Child = Profile;
        _window.Screen.IsVisible = true;
        _window.Turn(_wasUpright);
        MachinePorts.Usage.TrackActiveWindow(TrackableWindows.DiveDetailsTop);
    }
}
