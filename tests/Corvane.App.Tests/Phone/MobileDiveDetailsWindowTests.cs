/*
 * Checks that the export button on the phone's dive page asks for consent first, by pressing it
 * once with a refusal and once with agreement.
 */
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Interactivity;
using Corvane.App.Phone;
using Corvane.TestKit;

namespace Corvane.App.Tests.Phone;

public class MobileDiveDetailsWindowTests
{
    [AvaloniaFact]
    public void A_tap_on_a_sign_sends_no_dive_before_the_diver_has_agreed()
    {
        using var diver = new DiverWithLogBook();
        diver.OpenAccount("ines", account => (account.Email, account.IdentityId) = ("ines@example.org", "eu:1"));
        diver.Store(LogFile.Of(SampleDives.KelpForest()));
        var page = new MobileDiveDetailsWindow();
        page.Initialize(diver.Menu, partner: null);

        foreach (var answer in new[] { AlertAnswer.Dismissed, AlertAnswer.Affirmed })
        {
            diver.Ports.Answers.Enqueue(answer);
            page.FindControl<Button>("ExportToDiverService")!.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));
        }

        // The expected alerts are two questions and one failure. The failure comes last, so the
        // refused attempt ended with its question and only the agreed one went on to export.
        diver.Loop.PumpUntil(() => diver.Alerts.Count == 3);
        Assert.Equal(["file/send_to_successor", "file/send_to_successor", "file/export_unsuccessful"], diver.Alerts.Select(alert => alert.Title));
    }
}
