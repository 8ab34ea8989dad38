namespace Corvane.Dives;

/// <summary>The languages that a dive computer's menus can have, by the code in its logs.</summary>
public static class FirmwareLanguage
{
    public static IReadOnlyList<string> FirmwareLanguages { get; } =
    [
        "English", "Simplified Chinese", "Japanese", "Korean", "Russian", "French",
        "German", "Spanish", "Italian", "Traditional Chinese", "Portuguese", "Polish",
    ];

    /// <summary>The English name.</summary>
    public static string FromInt(int fwLangCode) => FirmwareLanguages.ElementAtOrDefault(fwLangCode) ?? "--";

    /// <summary>The name in the diver's language. Some dive computers log Portuguese as 16 and Polish as 17.</summary>
    public static string FromIntLocalized(int fwLangCode) => FromInt(fwLangCode is 16 or 17 ? fwLangCode - 6 : fwLangCode) switch
    {
        "--" => "--",
        var name => LocalizeHelper.Get(LocalizeHelper.TermOf("settings", name)),
    };
}
