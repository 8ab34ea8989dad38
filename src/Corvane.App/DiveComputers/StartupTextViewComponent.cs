using Avalonia.Controls;
using Corvane.App.Dialogs;
using Corvane.App.Widgets;

namespace Corvane.App.DiveComputers;

/// <summary>Asks for the two lines that a dive computer shows when it is turned on.</summary>
public static class StartupTextViewComponent
{
    /// <summary>The number of letters that fit into a line on the dive computer.</summary>
    private const int LongestLine = 22;

    /// <summary>Answers the two lines, or none when the diver cancels.</summary>
    /// <param name="current">The lines as they were sent last.</param>
    public static async Task<(string LineOne, string LineTwo)?> Show(string current)
    {
        if (MachinePorts.Dialogs is not WindowDialogs dialogs) return null;
        return await dialogs.Open<(string, string)?>(answer =>
        {
            var lines = current.Split('\n') is [var one, var two] ? (one, two) : ("", "");
            var (first, second) = (MakeField(lines.Item1), MakeField(lines.Item2));
            var card = new DialogCard
            {
                Heading = "dc_bt/set_startup_text",
                Message = "dc_bt/startup_text_help",
                Extra = new StackPanel { Spacing = 8, Children = { first, second } },
                EscapeDismisses = true,
                Start = first,
            };
            card.AddButton("common/cancel", () => answer(null));
            card.AddMainButton("common/confirm", () => answer((first.Text ?? "", second.Text ?? "")));
            return card;
        });
    }

    private static TextBox MakeField(string text)
    {
        var field = new TextBox { Text = text };
        LetterCount.Limit(field, LongestLine);
        return field;
    }
}
