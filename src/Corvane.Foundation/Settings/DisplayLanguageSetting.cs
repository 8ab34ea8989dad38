namespace Corvane.Foundation;

/// <summary>The language of the texts. Its title stands there in the device's language too, for a diver who cannot read the chosen one.</summary>
internal sealed class DisplayLanguageSetting : ISettingsProperty
{
    public string Title => "common/computer_language";

    public string TitleSuffix => $" ({LocalizeHelper.Translate(Title, LocalizeHelper.GetSupportedDeviceLanguageWithFallback)})";

    public IReadOnlyList<string> SelectionList => [.. LocalizeHelper.GetAllLanguages.Select(TermOf)];

    public string SelectionName => TermOf(Settings.DisplayLanguage);

    public int Value
    {
        get => LocalizeHelper.GetAllLanguages.ToList().IndexOf(Settings.DisplayLanguage);
        set => Settings.DisplayLanguage = LocalizeHelper.GetAllLanguages[value];
    }

    private static string TermOf(string language) => LocalizeHelper.TermOf("settings", language);
}
