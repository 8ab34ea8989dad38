using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveTable;
using Corvane.App.Start;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveTable;

public sealed class DesktopDiveListTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly SelectionState _selection = new();
    private readonly MemoryCache _cache = new(DivingLife.Of(348));
    private readonly DiveListRows _rows;
    private readonly DesktopDiveList _list = new();
    private readonly Window _window;

    public DesktopDiveListTests()
    {
        MachinePorts.MainLoop = new WindowMainLoop();
        _rows = new DiveListRows(_cache, _selection);
        _list.Initialize(_cache, _selection, _rows);
        _window = new Window { Width = 776, Height = 420, Content = _list };
        _window.Show();
        Dispatcher.UIThread.RunJobs();
    }

    public void Dispose()
    {
        _window.Close();
        _rows.Dispose();
        MachinePorts.MainLoop = _formerLoop;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void Pictures()
    {
        _selection.Select([_rows.Rows[3].Id]);
        Picture.Save(_window, "dive-table");
        _window.Width = 400;
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, "dive-table-narrow");
    }
}
