namespace Corvane.Foundation;

/// <summary>Alerts that say what became of a file, and offer to report what went wrong with it.</summary>
public static class CommonFileDialogues
{
    /// <summary>The term of the text for each known error code, which an exception has as its message.</summary>
    public static IReadOnlyDictionary<string, string> UserExceptionResults { get; } = new Dictionary<string, string>
    {
        ["UDDF_UNSUPORTED_VERSION"] = "file/f_info_import_uddf_error_unsupported_version_0",
        ["UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS"] = "file/info_import_uddf_generic_error",
        ["UDDF_XML_INVALID_END_TAG"] = "file/info_import_uddf_generic_error",
        ["UDDF_XML_UNEXPECTED_TOKEN"] = "file/info_import_uddf_generic_error",
        ["UDDF_XML_NO_DIVES_IDENTIFIED"] = "file/failed_to_parse_dive",
        ["UDDF_XML_ERROR"] = "file/info_import_uddf_generic_error",
        ["XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA"] = "file/info_import_uddf_generic_error",
        ["IMPORT_DB_ERROR"] = "file/error_importing_file",
        ["IMPORT_DB_ERROR_DETAILS"] = "file/error_importing_file",
        ["ERROR_IMPORT_DATABASE_DIVELOG"] = "file/error_importing_file",
        ["ERROR_IMPORT_DATABASE_CORRUPTMETA"] = "file/error_importing_file",
        ["ERROR_IMPORT_DATABASE_CORRUPTSAMPLES"] = "file/error_importing_file",
        ["MISSING_DATA"] = "file/log_missing",
    };

    /// <summary>
    /// Shows the text for the exception's error code, with the "info" from its data filled in. A message that is no error code is
    /// shown as it is.
    /// </summary>
    public static Task ShowErrorException(string filePath, Exception ex)
    {
        LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
        var text = Describe(ex) ?? ex.Message;
        var cause = InnerMessage(ex);
        return ShowFailedAlert(
            Paragraphs(text, filePath),
            "common/error",
            $"{ex.Message}\n\n{cause}\n\n{filePath}",
            cause.Length > 0 ? Paragraphs(cause, filePath) : "");
    }

    /// <summary>What the diver reads about a failure whose message is an error code or a term; none for another one.</summary>
    public static string? Describe(Exception ex)
    {
        var term = UserExceptionResults.GetValueOrDefault(ex.Message, ex.Message);
        if (LocalizeHelper.Translate(term) is null) return null;
        return ex.Data["info"] is { } info ? LocalizeHelper.Format(term, DisplayText.Beginning($"{info}")) : LocalizeHelper.Get(term);
    }

    /// <inheritdoc cref="ShowErrorException"/>
    public static Task ShowGenericErrorException(Exception ex) => ShowErrorException("", ex);

    /// <summary>An alert with a button that mails <paramref name="emailBody"/> to support, and a link to <paramref name="details"/>.</summary>
    public static async Task ShowFailedAlert(string message, string title, string emailBody, string details = "")
    {
        var alert = new Alert(DisplayText.Escape(CapTextLength(LocalizeHelper.Get(message), 2000)), title, AlertIcon.Error, "common/email", "common/ok");
        if (await MachinePorts.Dialogs.Show(alert.WithDetails(details)) == AlertAnswer.Affirmed)
            await EmailUtil.OpenEmailSupport(emailBody);
    }

    public static Task ShowExportComplete(string path)
        => ShowWithLocation(LocalizeHelper.Format("file/f_show_export_complete_alert_0", DisplayText.OneLine(path)), "file/export_complete", AlertIcon.Info, path);

    /// <param name="path">The file or folder that a button shows to the diver; none for no button.</param>
    public static async Task ShowWithLocation(string text, string title, AlertIcon icon, string? path)
    {
        var alert = new Alert(DisplayText.Escape(text), title, icon, "common/close", path is null ? null : "file/open_file_location") { EnterAffirms = true };
        if (await MachinePorts.Dialogs.Show(alert) == AlertAnswer.Dismissed) MachinePorts.FileChoosers.Reveal(path!);
    }

    public static Task ShowNoDivesSelected() => ShowError("file/please_select_a_dive_for_export", "file/no_dives_selected");

    public static Task ShowInvalidOrCorruptFile(string fileName)
        => ShowError(Paragraphs(LocalizeHelper.Get("file/body_file_invalid_corrupt"), DisplayText.EscapeName(fileName)));

    public static Task ShowNotACorvaneDatabase() => ShowError("file/info_not_compatible_database");

    /// <summary>Tells that the database will be updated. The diver can only go on.</summary>
    public static async Task ShowUpdatePrompt(Action proceedAction)
    {
        var prompt = new Alert("updates/update_database_prompt", "updates/label_update") { Modal = true };
        if (await MachinePorts.Dialogs.Show(prompt) == AlertAnswer.Affirmed) proceedAction();
    }

    /// <summary>The alert with a phrase below its text that shows <paramref name="details"/>, when there are any.</summary>
    public static Alert WithDetails(this Alert alert, string details)
    {
        if (details.Length == 0) return alert;
        var phrase = LocalizeHelper.Get("common/more_info");
        return alert with
        {
            Text = $"{LocalizeHelper.Get(alert.Text)}\n\n{phrase}",
            Links = new Dictionary<string, Action> { [phrase] = () => _ = ShowMoreInfoPopup(details) },
        };
    }

    public static Task ShowMoreInfoPopup(string value) => ShowError(DisplayText.Escape(value), "common/more_info");

    public static string CapTextLength(string text, int length) => text.Length <= length
        ? text
        : text[..length] + "... message truncated due to excessive length in CommonFileDialogues.CapTextLength()";

    /// <summary>What caused the failure, or an empty text.</summary>
    internal static string InnerMessage(Exception ex)
        => ex.InnerException is { } inner ? $"{LocalizeHelper.Get("common/error")}: {Describe(inner) ?? inner.Message}" : "";

    private static Task<AlertAnswer> ShowError(string text, string title = "common/error") => MachinePorts.Dialogs.Show(new Alert(text, title, AlertIcon.Error));

    private static string Paragraphs(string text, string filePath) => filePath.Length > 0 ? $"{text}\n\n{DisplayText.OneLine(filePath)}" : text;
}
