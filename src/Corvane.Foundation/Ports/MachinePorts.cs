namespace Corvane.Foundation;

/// <summary>
/// What the lower rooms need of a screen or of the machine. Each port starts with a harmless default, so that
/// everything below the window runs without one; the application installs the real ones when it starts.
/// </summary>
public static class MachinePorts
{
    /// <summary>The device's clock and timers. Edits are stamped with <see cref="RemoteDateTime"/> instead.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>The command that starts this program once more, with its arguments; empty where there is none.</summary>
    public static string[] OwnProgram { get; set; } = [];

    /// <summary>In dots per inch. 100 where the window system makes up for it, as on every desktop.</summary>
    public static float ScreenDensity { get; set; } = 100;
    public static IMainLoop MainLoop { get; set; } = new BackgroundMainLoop();
    public static IDialogs Dialogs { get; set; } = new SilentDialogs();
    public static IToasts Toasts { get; set; } = new SilentToasts();
    public static IFileChoosers FileChoosers { get; set; } = new CancellingFileChoosers();
    public static IAddressOpener AddressOpener { get; set; } = new IgnoringAddressOpener();
    public static IScreenAwake ScreenAwake { get; set; } = new IndifferentScreenAwake();
    public static IReachability Reachability { get; set; } = new MachineReachability();
    public static ILinkScheme LinkScheme { get; set; } = new UnknownLinkScheme();
    public static ITextDirections TextDirections { get; set; } = new LeftToRight();
    public static IInstallers? Installers { get; set; }
    public static IIntents Intents { get; set; } = new NoIntents();
    public static IDevicePosition DevicePosition { get; set; } = new UnknownDevicePosition();
    public static IUsage Usage { get; set; } = new IndifferentUsage();
    public static IOpenAccount OpenAccount { get; set; } = new NoOpenAccount();
    public static IFrameTemplates FrameTemplates { get; set; } = new NoFrameTemplates();
}
