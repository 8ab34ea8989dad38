using Corvane.DeviceProtocol;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.App.LegacyComputers;

/// <summary>
/// Opens the page for older dive computers that fits the layout. It stays when the layout changes, since a transfer may be running.
/// Closing it disconnects the dive computer.
/// </summary>
/// <param name="isPhoneLayout">Asked when the page is opened.</param>
/// <param name="program">Reaches dive computers for the desktop's page, through a separate program.</param>
/// <param name="link">Talks to dive computers directly, for the phone's page.</param>
public sealed class LegacyPanels(LegacyWindowServices services, Func<bool> isPhoneLayout, PCConnector program, MobileConnector link) : IMenuView
{
    private Frame? _frame;

    public void Open()
    {
        if (IsOpen()) return;
        if (isPhoneLayout()) OpenOnPhone();
        else OpenOnDesktop();
    }

    public void Close() => _frame?.Close();

    public bool IsOpen() => _frame?.IsOpen() ?? false;

    private void OpenOnPhone()
    {
        if (!FrameInstantiator.TryLoad<ImportWindowUI>("FAB_Frame_Mobile_Root_BTLegacy", out _frame, out var page)) return;
        var window = new ImportWindow(services, link);
        page.Init(window);
        _frame.OnClosed += window.Dispose;
        _frame.Open();
    }

    private void OpenOnDesktop()
    {
        if (!FrameInstantiator.TryLoad<ImportDesktopWindowUI>("FAB_Frame_Desktop_BTLegacy", out _frame, out var page)) return;
        var window = new ImportDesktopWindow(services, program);
        page.Init(window, () => OpenStartUpImage(window));
        _frame.OnClosed += window.Dispose;
        _frame.Open();
    }

    /// <summary>Opens the page for the start-up picture, which closes when the connection ends.</summary>
    private static void OpenStartUpImage(ImportDesktopWindow window)
    {
        if (!FrameInstantiator.TryLoad<StartUpImageWindow>("FAB_Frame_Desktop_BTLegacy_StartUpImage", out var frame, out var page)) return;
        window.Changed += FollowConnection;
        frame.OnClosed += () => window.Changed -= FollowConnection;
        _ = page.Init(window.Operations);
        frame.Open();

        void FollowConnection()
        {
            if (window.Panel != ImportPanel.Connected) frame.Close();
        }
    }
}
