using System.Globalization;

namespace Corvane.LogBook.Support;

/// <summary>
/// Runs the commands of the support tools that a person may use, whether chosen from a list or typed. What they say goes to the log.
/// </summary>
public sealed class CVConsoleFunctions(CVCConsoleCommands commands, DeveloperMenu access)
{
    private const int LongestParameter = 200;

    public IReadOnlyList<ConsoleCommand> CollectCommands() => [.. commands.All.Where(access.Admits)];

    /// <summary>Runs a command that was chosen. The diver is asked for its parameter, if it has one.</summary>
    public async Task Choose(ConsoleCommand command)
    {
        var argument = "";
        if (command.Parameter is { } parameter)
        {
            var typed = await MachinePorts.Dialogs.AskText(
                "Enter parameters for command " + command.Command, parameter.Name, parameter.Default, new(LongestParameter, text => WhyNot(parameter, text)));
            if (typed is null) return;
            argument = typed;
        }

        await CommandInvoke(command, argument);
    }

    /// <summary>Runs a typed line: a command, and behind a blank its parameter.</summary>
    public async Task RunLine(string line)
    {
        if (line.Trim().Split(' ', 2, StringSplitOptions.TrimEntries) is not [{ Length: > 0 } name, .. var rest]) return;
        if (CollectCommands().FirstOrDefault(command => command.Command.Equals(name, StringComparison.OrdinalIgnoreCase)) is not { } command)
        {
            LogManager.Trace($"There is no command \"{name}\".", LogManager.LOGLEVEL.GENERAL);
            return;
        }

        await CommandInvoke(command, rest is [var argument] ? argument : command.Parameter?.Default ?? "");
    }

    /// <summary>Says why the command can't take the text. None when it can.</summary>
    private static string? WhyNot(ConsoleParameter parameter, string text)
    {
        if (parameter.IsNumber) return int.TryParse(text, CultureInfo.InvariantCulture, out _) ? null : LocalizeHelper.Get("support/type_whole_number");
        return text.Length > 0 ? null : LocalizeHelper.Get("support/type_text");
    }

    private static async Task CommandInvoke(ConsoleCommand command, string argument)
    {
        LogManager.Trace($"> {command.Command} {argument}".TrimEnd(), LogManager.LOGLEVEL.GENERAL);
        try
        {
            if (command.Parameter is { } parameter && WhyNot(parameter, argument) is { } reason)
                throw new UnavailableException($"{command.Command} {parameter.Name}: {reason}");
            await command.Method(argument);
        }
        catch (UnavailableException ex)
        {
            LogManager.Trace(ex.Message, LogManager.LOGLEVEL.GENERAL);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"{command.Command} failed: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
