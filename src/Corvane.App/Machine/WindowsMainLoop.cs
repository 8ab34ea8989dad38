using System.Runtime.InteropServices;
using System.Runtime.Versioning;

namespace Corvane.App.Machine;

/// <summary>
/// Keeps the main loop of the user interface alive, which needs a hidden window of its own. A program that tells every window to
/// close would close that one, too, before the diver's notes are saved.
/// </summary>
[SupportedOSPlatform("windows")]
internal static class WindowsMainLoop
{
    private const string HiddenWindow = "AvaloniaMessageWindow";
    private const int WindowProcedure = -4;
    private const uint Close = 0x0010;

    /// <summary>Kept here, since Windows calls it as long as the window lives.</summary>
    private static MessageHandler? _handler;

    private delegate nint MessageHandler(nint window, uint message, nint first, nint second);

    private delegate bool WindowVisitor(nint window, nint parameter);

    /// <summary>Has to be called on the main thread.</summary>
    public static void Protect() => EnumThreadWindows(GetCurrentThreadId(), (window, _) =>
    {
        var name = new char[HiddenWindow.Length + 1];
        if (!name.AsSpan(0, GetClassName(window, name, name.Length)).SequenceEqual(HiddenWindow)) return true;
        var former = GetWindowLongPtr(window, WindowProcedure);
        _handler = (to, message, first, second) => message == Close ? 0 : CallWindowProc(former, to, message, first, second);
        SetWindowLongPtr(window, WindowProcedure, Marshal.GetFunctionPointerForDelegate(_handler));
        return false;
    }, 0);

    [DllImport("kernel32.dll")]
    private static extern uint GetCurrentThreadId();

    [DllImport("user32.dll")]
    private static extern bool EnumThreadWindows(uint thread, WindowVisitor visitor, nint parameter);

    [DllImport("user32.dll", EntryPoint = "GetClassNameW", CharSet = CharSet.Unicode)]
    private static extern int GetClassName(nint window, [Out] char[] name, int capacity);

    [DllImport("user32.dll", EntryPoint = "GetWindowLongPtrW")]
    private static extern nint GetWindowLongPtr(nint window, int index);

    [DllImport("user32.dll", EntryPoint = "SetWindowLongPtrW")]
    private static extern nint SetWindowLongPtr(nint window, int index, nint value);

    [DllImport("user32.dll", EntryPoint = "CallWindowProcW")]
    private static extern nint CallWindowProc(nint former, nint window, uint message, nint first, nint second);
}
