using Avalonia.Headless.XUnit;
using Avalonia.Threading;
using Corvane.App.DiveComputers;
using Corvane.App.Printing;
using Corvane.App.Start;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Dialogs;

/// <summary>Every kind of dialog in the window, for people to look at.</summary>
public sealed class DialogPictures
{
    private static readonly Dictionary<string, Action<IDialogs>> Dialogs = new()
    {
        ["question"] = dialogs => dialogs.Show(new Alert(
            "common/are_you_sure", "Delete dive 348?", AlertIcon.Delete, "common/yes", "common/cancel")),
        ["start-failure"] = dialogs => ApplicationDialogues.ShowCriticalStartupError(new IOException("Access to the path '/data' is denied."), -1),
        ["failure"] = _ => ApplicationDialogues.ShowErrorException(new IOException("", new IOException("The disk is full."))),
        ["help"] = _ => DiveComputerDialogues.ShowConnectTroubleShooting(),
        ["long-text"] = dialogs => dialogs.Show(new Alert(
            string.Join("\n\n", Enumerable.Repeat("support/f_profile_login_troubleshooting_0", 8).Select(term => LocalizeHelper.Format(term, "<mail=\"\">support</mail>"))),
            "A title that is much longer than any title should be, even in a language that likes long words",
            AlertIcon.Info,
            "Go on with everything that was asked for",
            "Leave everything as it is")),
        ["choice"] = dialogs => dialogs.Choose("Export account", [.. Enumerable.Range(1, 30).Select(i => $"Diver {i}")], 2),
        ["text"] = _ => DiveComputerDialogues.ShowNameChange("O"),
        ["several"] = dialogs => dialogs.ChooseSeveral("Dives", [.. Enumerable.Range(1, 30).Select(i => $"Dive {i}")]),
        ["startup-text"] = _ => StartupTextViewComponent.Show("Anna Berg\n+356 21 000 000"),
        ["memory-range"] = _ => DialogDownloadDCHexRange.ShowDialog(0x80000000, 0x80100000),
        ["print"] = dialogs =>
        {
            Preferences.SetInt("PDFPreviousSelectionIndex", 4);
            _ = DesktopDialogPdfTemplateSelect.Show(12);
            // The fonts are looked for first.
            while (!dialogs.IsShowing) Dispatcher.UIThread.RunJobs();
        },
        ["progress"] = dialogs => dialogs.ShowProgress("Importing dives", "", canCancel: true).Report("131 of 348 - 2026-12-18 North Bay.uddf", 131 / 348.0),
    };

    public static TheoryData<string> Names => [.. Dialogs.Keys];

    [AvaloniaTheory]
    [MemberData(nameof(Names))]
    public void Picture_of(string name)
    {
        using var settings = new FreshSettings();
        foreach (var (width, height, textSize) in new[] { (1280, 720, 0.65f), (1024, 600, 0.4f), (1024, 600, 5f), (640, 400, 0.65f) })
        {
            using var log = new CapturedLog();
            var window = new MainWindow { Width = width, Height = height };
            using var main = new Main(window, new LogBookStart());
            window.Show();
            _ = main.Start();
            DPISettings.SetPreNormalizedScreenDPI(textSize);
            Dialogs[name](MachinePorts.Dialogs);
            Dispatcher.UIThread.RunJobs();
            Picture.Save(window, FormattableString.Invariant($"dialog-{name}-{width}-{textSize}"));
            window.Close();
        }
    }
}
