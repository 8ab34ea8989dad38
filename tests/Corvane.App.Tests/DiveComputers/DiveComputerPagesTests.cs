using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Corvane.App.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveComputers;

/// <summary>The pages about dive computers, as a diver goes through them.</summary>
public sealed class DiveComputerPagesTests : IDisposable
{
    private const uint Talvin = 0x31F4A82C;

    private readonly DiverAtWindow _diver = new(SampleDives.Daily(30).Select(LogFile.Of));

    public void Dispose() => _diver.Dispose();

    /// <summary>For people to look at.</summary>
    [AvaloniaTheory]
    [InlineData(1280, 720, 0.65f)]
    [InlineData(640, 400, 0.65f)]
    [InlineData(1024, 600, 0.4f)]
    [InlineData(1920, 1080, 5f)]
    public void Pictures_of_all_pages(double width, double height, float textSize)
    {
        (_diver.Window.Width, _diver.Window.Height) = (width, height);
        using var watchDog = new ApplicationWatchDog(_diver.Window, _diver.Window.FindControl<LayoutTransformControl>("ScaledContent")!);
        DPISettings.SetPreNormalizedScreenDPI(textSize);
        _diver.Panels.Open();
        Save("none");
        var agent = _diver.Connections.Connect(Talvin);
        Save("one");
        _diver.Panels.ShowDiveLogManifest(agent);
        Save("dives");
        _diver.Panels.ShowFirmwareUpdate(agent);
        Save("firmware");
        _diver.Panels.ShowMore(agent);
        Save("more");
        _diver.Connections.Diver.Loop.PumpUntil(_diver.Connections.Diver.Module.Connections.Disconnect(agent));
        Save("more-disconnected");
        _diver.Panels.Close();
        _diver.Panels.Open();
        Save("list");

        void Save(string page)
        {
            _diver.Settle();
            Picture.Save(_diver.Window, FormattableString.Invariant($"dive-computers-{page}-{width}-{textSize}"));
        }
    }
}
